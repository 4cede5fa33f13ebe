# Shows values of guest memory in gdb: `source scripts/guest.gdb.py`.
import gdb
import struct


class Scalar:
    def __init__(self, value):
        self.value = value

    def to_string(self):
        kind = self.value.type.strip_typedefs().template_argument(0)
        bits = self.value['bits_']
        swapped = int(bits).to_bytes(bits.type.sizeof, 'big')
        if kind.code == gdb.TYPE_CODE_FLT:
            return struct.unpack('=f' if len(swapped) == 4 else '=d', swapped)[0]
        return gdb.Value(swapped, kind)


class Pointer:
    def __init__(self, value):
        self.value = value

    def to_string(self):
        address = int(Scalar(self.value['address_']).to_string())
        kind = self.value.type.strip_typedefs().template_argument(0)
        return f'({kind} *) {address + 0x200000000000 if address else 0:#x}'


printers = gdb.printing.RegexpCollectionPrettyPrinter('guest')
printers.add_printer('Be', '^guest::(Be|Atomic)<', Scalar)
printers.add_printer('Ptr', '^guest::Ptr<', Pointer)
gdb.printing.register_pretty_printer(None, printers, replace=True)
