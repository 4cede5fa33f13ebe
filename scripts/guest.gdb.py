# Shows values of guest memory in gdb, and follows its pointers, as in `print screen->board->score`.
import gdb
import gdb.printing
import gdb.xmethod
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


def follow(pointer):
    kind = pointer.type.strip_typedefs()
    if kind.name.startswith('tavrin::RefPtr<'):
        pointer = pointer['object_']
    address = int(Scalar(pointer['address_']).to_string())
    host = gdb.Value(address + 0x200000000000 if address else 0)
    return host.cast(kind.template_argument(0).pointer())


class Pointer:
    def __init__(self, value):
        self.value = value

    def to_string(self):
        pointer = follow(self.value)
        return f'({pointer.type}) {int(pointer):#x}'


class Arrow(gdb.xmethod.XMethodWorker):
    def get_arg_types(self):
        return None

    def __call__(self, this):
        return follow(this.dereference())


class Arrows(gdb.xmethod.XMethodMatcher):
    methods = None

    def match(self, kind, method):
        is_pointer = (kind.name or '').startswith(('guest::Ptr<', 'tavrin::RefPtr<'))
        return Arrow() if is_pointer and method == 'operator->' else None


printers = gdb.printing.RegexpCollectionPrettyPrinter('guest')
printers.add_printer('Be', '^guest::(Be|Atomic)<', Scalar)
printers.add_printer('Ptr', '^(guest::Ptr|tavrin::RefPtr)<', Pointer)
gdb.printing.register_pretty_printer(None, printers, replace=True)
gdb.xmethod.register_xmethod_matcher(None, Arrows('guest'), replace=True)
