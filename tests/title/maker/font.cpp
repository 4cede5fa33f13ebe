#include "tests/title/maker/font.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>
#include <numeric>
#include <string_view>
#include <vector>

#include "tests/title/container.h"
#include "tests/title/maker/drawing.h"
#include "tests/title/maker/file.h"
#include "tests/title/maker/strokes.h"

// The sample title's font: rounded strokes on a grid. At its own size, upright and level ones fill
// whole pixels.
namespace tests {
namespace {

constexpr int kFirst = 32, kLastControl = 0x9F, kLast = 255;

// How large letters are, in pixels.
struct Size {
  int unit;     // of the grid
  int pen;      // odd
  int rim = 0;  // dark, around each letter: for texts over cards

  int below() const { return 3 * unit; }  // the base line
  int accent_gap() const { return unit + pen; }
  int edge() const { return pen / 2 + 1 + rim; }  // the pen's radius and a free pixel
  int height() const { return below() + 10 * unit + accent_gap() + 2 * edge() + 1; }
};
constexpr Size kText{2, 3}, kTitle{3, 5}, kCount{5, 9}, kHuge{9, 17}, kOutlined{2, 3, 2},
    kPopup{3, 5, 5};

struct Shape {
  char16_t character;
  std::string_view strokes;
};
constexpr Shape kShapes[] = {
    {u'!', "08 03, 00 00"},
    {u'"', "08 06, 28 26"},
    {u'#', "10 28, 40 58, 02 52, 16 66"},
    {u'$', "(68 08 04 64 60 00, 39 3a"},
    {u'%', "20 68, (18 08 05 25 28 18, (73 63 60 80 83 73"},
    {u'&', "(60 16 18 48 46 03 00 40 63"},
    {u'\'', "08 06"},
    {u'(', "(29 06 02 2a"},
    {u')', "(09 26 22 0a"},
    {u'*', "24 28, 05 47, 07 45"},
    {u'+', "03 63, 30 36"},
    {u',', "10 0b"},
    {u'-', "03 43"},
    {u'.', "00 00"},
    {u'/', "0a 49"},
    {u'0', "(28 08 00 50 58 28"},
    {u'1', "16 38 30, 10 50"},
    {u'2', "(06 08 58 54 00, 00 50"},
    {u'3', "(08 58 54 14, (14 54 50 00"},
    {u'4', "40 48 03 53"},
    {u'5', "58 08 05, (05 55 50 00"},
    {u'6', "(48 08 00 50 55 05"},
    {u'7', "08 58 20"},
    {u'8', "(24 04 08 58 54 24, (24 04 00 50 54 24"},
    {u'9', "(10 50 58 08 03 53"},
    {u':', "00 00, 05 05"},
    {u';', "15 15, 10 0b"},
    {u'<', "56 03 50"},
    {u'=', "02 52, 05 55"},
    {u'>', "06 53 00"},
    {u'?', "(06 08 48 45 25 23, 20 20"},
    {u'@', "(70 00 08 88 82 62 65, (65 35 32 62"},
    {u'A', "00 38 60, 13 53"},
    {u'B', "00 08, (08 58 54 04, (04 64 60 00"},
    {u'C', "(68 08 00 60"},
    {u'D', "00 08, (08 68 60 00"},
    {u'E', "58 08 00 50, 04 44"},
    {u'F', "58 08 00, 04 44"},
    {u'G', "(68 08 00 60 64, 64 34"},
    {u'H', "00 08, 60 68, 04 64"},
    {u'I', "00 08"},
    {u'J', "(58 50 00 02"},
    {u'K', "00 08, 58 04 50"},
    {u'L', "08 00 50"},
    {u'M', "00 08 33 68 60"},
    {u'N', "00 08 60 68"},
    {u'O', "(38 08 00 60 68 38"},
    {u'P', "00 08, (08 68 63 03"},
    {u'Q', "(38 08 00 60 68 38, 42 7a"},
    {u'R', "00 08, (08 68 64 04, 34 60"},
    {u'S', "(68 08 04 64 60 00"},
    {u'T', "08 68, 38 30"},
    {u'U', "(08 00 60 68"},
    {u'V', "08 30 68"},
    {u'W', "08 20 46 60 88"},
    {u'X', "00 68, 08 60"},
    {u'Y', "08 34 68, 34 30"},
    {u'Z', "08 68 00 60"},
    {u'[', "29 09 0a 2a"},
    {u'\\', "09 4a"},
    {u']', "09 29 2a 0a"},
    {u'^', "06 28 46"},
    {u'_', "0a 5a"},
    {u'`', "09 27"},
    {u'a', "(56 06 00 50, 56 50"},
    {u'b', "08 00, (06 56 50 00"},
    {u'c', "(46 06 00 40"},
    {u'd', "58 50, (56 06 00 50"},
    {u'e', "(53 56 06 00 50, 53 03"},
    {u'f', "(38 18 10, 06 36"},
    {u'g', "(56 06 00 50, (56 5c 0c"},
    {u'h', "00 08, (06 56 50"},
    {u'i', "00 06, 09 09"},
    {u'j', "(26 2c 0c, 29 29"},
    {u'k', "00 08, 46 02, 13 40"},
    {u'l', "(08 00 20"},
    {u'm', "00 06, (06 46 40, (46 86 80"},
    {u'n', "00 06, (06 56 50"},
    {u'o', "(26 06 00 50 56 26"},
    {u'p', "0c 06, (06 56 50 00"},
    {u'q', "5c 56, (56 06 00 50"},
    {u'r', "00 06, (03 06 36"},
    {u's', "(46 06 03 43 40 00"},
    {u't', "(18 10 30, 06 36"},
    {u'u', "(06 00 50, 56 50"},
    {u'v', "06 20 46"},
    {u'w', "06 20 45 60 86"},
    {u'x', "00 56, 06 50"},
    {u'y', "(06 00 50, (56 5c 0c"},
    {u'z', "06 46 00 40"},
    {u'{', "(39 19 14 04, (04 14 1a 3a"},
    {u'|', "09 0a"},
    {u'}', "(09 29 24 34, (34 24 2a 0a"},
    {u'~', "(02 04 34 32 62 64"},
    {0x7F, "00 08 58 50 00"},  // stands for the control characters too
    {u'¡', "0b 03, 06 06"},
    {u'¢', "(46 06 00 40, 28 2b"},
    {u'£', "(58 18 10, 00 50, 04 44"},
    // The knob of a switch.
    {u'¤',
     "38 58 85 83 50 30 03 05 38, 37 57 75 73 51 31 13 15 37, 36 56 65 63 52 32 23 25 36, "
     "35 55 53 33 35, 44 44"},
    {u'¥', "08 34 68, 34 30, 13 53, 11 51"},
    {u'¦', "09 06, 02 0a"},
    {u'§', "(49 09 06 46 43 33, (16 06 03 43 4a 0a"},
    {u'¨', "08 08, 38 38"},
    {u'©', "(48 08 00 80 88 48, (56 26 22 52"},
    {u'ª', "(38 08 05 35, 38 35, 03 33"},
    {u'«', "25 03 21, 55 33 51"},
    {u'¬', "04 54 52"},
    {0xAD, "03 43"},
    {u'®', "(48 08 00 80 88 48, 32 36, (36 56 54 34, 44 52"},
    {u'¯', "09 49"},
    {u'°', "(18 08 05 35 38 18"},
    {u'±', "05 65, 32 38, 00 60"},
    {u'²', "(08 38 36 04, 04 34"},
    {u'³', "(08 38 36 16, (16 36 34 04"},
    {u'´', "07 29"},
    {u'µ', "0c 06, (06 00 50, 56 50"},
    {u'¶', "(68 08 04 34, 38 3a, 68 6a"},
    {u'·', "04 04"},
    {u'¸', "(1a 2a 2c 0c"},
    {u'¹', "07 18 14"},
    {u'º', "(18 08 05 35 38 18, 03 33"},
    {u'»', "05 23 01, 35 53 31"},
    {u'¼', "07 18 14, 20 68, 90 94 71 91"},
    {u'½', "07 18 14, 20 68, (64 94 92 60, 60 90"},
    {u'¾', "(08 28 26 16, (16 26 24 04, 30 78, 90 94 71 91"},
    {u'¿', "(4a 4c 0c 00 20 22, 25 25"},
    {u'Æ', "00 48 88, 48 40 80, 44 74, 23 43"},
    {u'Ð', "10 18, (18 78 70 10, 04 44"},
    {u'×', "01 45, 05 41"},
    {u'Ø', "(38 08 00 60 68 38, 0a 69"},
    {u'Þ', "00 08, (06 66 62 02"},
    {u'ß', "(00 08 48 45 24, (24 54 50 20"},
    {u'æ', "(46 06 00 40, 46 40, (83 86 46, 43 83, 40 80"},
    {u'ð', "(24 04 00 50 54 24, 54 19, 17 48"},
    {u'ı', "00 06"},
    {u'÷', "03 63, 36 36, 30 30"},
    {u'ø', "(26 06 00 50 56 26, 0a 57"},
    {u'þ', "0c 08, (06 56 50 00"},
    {u'⌫', "28 98 90 20 04 28, 46 72, 42 76"},
};

// The same over a letter. Its corner lies on 0 0.
constexpr Shape kAccents[] = {{u'`', "02 20"},        {u'\'', "00 22"},
                              {u'^', "00 22 40"},     {u'~', "(00 12 30 42"},
                              {u':', "00 00, 30 30"}, {u'o', "(10 00 02 32 30 10"}};
// A letter, what is over it, and the character that they make.
constexpr char16_t kAccented[][4] = {
    u"A`À", u"A'Á", u"A^Â", u"A~Ã", u"A:Ä", u"AoÅ", u"E`È", u"E'É", u"E^Ê", u"E:Ë", u"I`Ì",
    u"I'Í", u"I^Î", u"I:Ï", u"N~Ñ", u"O`Ò", u"O'Ó", u"O^Ô", u"O~Õ", u"O:Ö", u"U`Ù", u"U'Ú",
    u"U^Û", u"U:Ü", u"Y'Ý", u"a`à", u"a'á", u"a^â", u"a~ã", u"a:ä", u"aoå", u"e`è", u"e'é",
    u"e^ê", u"e:ë", u"i`ì", u"i'í", u"i^î", u"i:ï", u"n~ñ", u"o`ò", u"o'ó", u"o^ô", u"o~õ",
    u"o:ö", u"u`ù", u"u'ú", u"u^û", u"u:ü", u"y'ý", u"y:ÿ"};

constexpr struct {
  char16_t character;
  std::u16string_view letters, key;
} kButtons[] = {{u'Ⓐ', u"A", u"Z"},   {u'Ⓑ', u"B", u"X"},  {u'Ⓧ', u"X", u"A"},
                {u'Ⓨ', u"Y", u"S"},   {u'⒧', u"LB", u"Q"}, {u'⒭', u"RB", u"W"},
                {u'Ⓛ', u"LT", u"E"},  {u'Ⓡ', u"RT", u"R"}, {u'Ⓢ', u"START", u"ENTER"},
                {u'⒝', u"BACK", u"⌫"}};
// Filled signs, in a disc of radius 1.
bool InDot(Point p) { return InDisc(p, {0, 0}, 0.6f); }
bool InTick(Point p) {
  return InDisc(p, {0, 0}, 1) &&
         !OnStrokes(p, {{-0.42f, 0.02f}, {-0.1f, 0.36f}, {0.45f, -0.3f}}, 0.13f);
}
bool InCoin(Point p) { return InDisc(p, {0, 0}, 1) && !InSuit(p, Suit::kDiamonds, {0, 0}, 0.6f); }
template <Suit suit>
bool InSign(Point p) {
  return InSuit(p, suit);
}
constexpr struct {
  char16_t character;
  bool (*shape)(Point);
} kFilled[] = {{u'●', InDot},
               {u'✓', InTick},
               {u'◆', InCoin},
               {u'♥', InSign<Suit::kHearts>},
               {u'♦', InSign<Suit::kDiamonds>},
               {u'♣', InSign<Suit::kClubs>},
               {u'♠', InSign<Suit::kSpades>}};

class Glyph {
 public:
  explicit Glyph(Size size = kText) : size_(size) {}
  Glyph(Size size, std::string_view strokes) : size_(size) { Add(strokes, 0, 0); }

  // At a place in pixels.
  void Add(std::string_view strokes, int x, int y) {
    strokes_.Add(strokes, {static_cast<float>(x), static_cast<float>(y)});
  }
  void AddOver(std::string_view accent) {
    const int width = Glyph(size_, accent).right();
    Add(accent, (right() - width) / 2, static_cast<int>(strokes_.top()) + size_.accent_gap());
  }

  // As high as the line. Its letters stand in the middle of the ring, which has corners around a
  // key.
  static Glyph Button(Size size, std::u16string_view letters, bool is_key = false) {
    Glyph glyph(size);
    glyph.strokes_.AddText(letters);
    const float radius = glyph.middle() + float(size.below() + size.edge()) - 1.5f;
    glyph.ring_ = {
        radius, letters.size() == 1 ? 0 : float(glyph.right()) / 2 + 5 * float(size.unit) - radius};
    glyph.corner_ = is_key ? radius / 3 : radius;
    return glyph;
  }
  static Glyph Sign(Size size, bool (*shape)(Point)) {
    Glyph glyph(size);
    glyph.shape_ = shape;
    glyph.ring_.x = 5.25f * float(size.unit);
    return glyph;
  }

  int width() const {
    const int room = size_.edge();
    return int(std::ceil(std::max(float(right() - left()), 2 * (ring_.x + ring_.y)))) + 2 * room +
           1;
  }
  // How much of a pixel is covered by the pen, and a wider one; places count from the upper left of
  // the rectangle.
  float At(int x, int y, int wider = 0) const {
    const int up = size_.height() - 1 - size_.edge() - size_.below() - y;
    Point place{static_cast<float>(x + left() - size_.edge()), static_cast<float>(up)};
    const float pen = static_cast<float>(size_.pen + 1) / 2 + static_cast<float>(wider);
    if (ring_.x == 0) return std::clamp(pen - strokes_.DistanceFrom(place), 0.0f, 1.0f);

    const Point centre{float(width() / 2 - size_.edge()), middle()};
    if (shape_) return Covered(place - centre);
    const Point from_centre = place - centre;
    const Point beyond{std::abs(from_centre.x) - ring_.x - ring_.y + corner_,
                       std::abs(from_centre.y) - ring_.x + corner_};
    const float from_ring =
        std::abs(std::hypot(std::max(beyond.x, 0.0f), std::max(beyond.y, 0.0f)) +
                 std::min(std::max(beyond.x, beyond.y), 0.0f) - corner_);
    place.x = from_centre.x + float(right()) / 2;
    return std::clamp(pen - std::min(from_ring + 0.25f, strokes_.DistanceFrom(place)), 0.0f, 1.0f);
  }

 private:
  float middle() const { return 4.0f * float(size_.unit); }  // of a capital letter
  float Covered(Point place) const {
    constexpr int kSamples = 4;
    int count = 0;
    for (int i = 0; i < kSamples * kSamples; ++i)
      count += shape_({(place.x + (float(i % kSamples) + 0.5f) / kSamples - 0.5f) / ring_.x,
                       -(place.y + (float(i / kSamples) + 0.5f) / kSamples - 0.5f) / ring_.x});
    return float(count) / (kSamples * kSamples);
  }
  int left() const { return static_cast<int>(strokes_.left()); }
  int right() const { return static_cast<int>(strokes_.right()); }

  Size size_;
  Strokes strokes_{static_cast<float>(size_.unit)};
  Point ring_{0, 0};                // its radius, and half of what is between its ends
  float corner_ = 0;                // the radius at its corners
  bool (*shape_)(Point) = nullptr;  // fills the ring
};

// The largest letters are only for numbers, and signs only for texts.
bool IsNeeded(int character, Size size) {
  if (size.unit > kTitle.unit)
    return ('0' <= character && character <= '9') ||
           std::u16string_view(u",.:+-×%").find(character) != std::u16string_view::npos;
  return size.rim < kPopup.rim || character < kFirstSign || character > kLastControl;
}

std::map<int, Glyph> MakeGlyphs(Size size) {
  std::map<int, Glyph> glyphs;
  for (const Shape& shape : kShapes)
    if (shape.character <= kLast) glyphs[shape.character] = Glyph(size, shape.strokes);
  for (const auto& [letter, accent, character, end] : kAccented) {
    Glyph glyph = letter == u'i' ? Glyph(size, "00 06") : glyphs[letter];
    for (const Shape& shape : kAccents)
      if (shape.character == accent) glyph.AddOver(shape.strokes);
    glyphs[character] = glyph;
  }
  for (const char16_t letter : {u'C', u'c'}) {
    Glyph glyph = glyphs[letter];
    glyph.Add("(1a 2a 2c 0c", letter == u'C' ? 2 * size.unit : size.unit, 0);
    glyphs[letter == u'C' ? u'Ç' : u'ç'] = glyph;
  }
  for (const auto& [character, letters, key] : kButtons) {
    glyphs[InFont(character)] = Glyph::Button(size, letters);
    glyphs[KeyInFont(character)] = Glyph::Button(size, key, true);
  }
  for (const auto& [character, shape] : kFilled)
    glyphs[InFont(character)] = Glyph::Sign(size, shape);
  glyphs[KeyInFont(u'●')] = glyphs[InFont(u'●')];
  std::erase_if(glyphs, [=](const auto& glyph) { return !IsNeeded(glyph.first, size); });
  return glyphs;
}

// Where a glyph lies in the page, and how far it moves the pen.
struct Place {
  int x = 0, y = 0, width = 0, before = 0, after = 0;
};

struct Page {
  explicit Page(Size size) : picture(0, 0, [](Point) { return Colour{}; }) {
    constexpr int kWidth = 1024;
    const auto glyphs = MakeGlyphs(size);
    const int digit_width = glyphs.at('0').width(), row_height = (size.height() + 3) / 2 * 2;
    int x = 0, y = 0;
    for (const auto& [character, glyph] : glyphs) {
      const int width = glyph.width();
      if (x + width > kWidth) x = 0, y += row_height;
      Place& place = places[character];
      // Rims overlap, but leave the letters beside them free.
      place = {x, y, width, -size.rim, size.unit / 2 - (size.rim + 1) / 2};
      // All digits take as much room, so that numbers stand still while they grow.
      if ('0' <= character && character <= '9') {
        place.before += (digit_width - width) / 2;
        place.after += (digit_width - width + 1) / 2;
      }
      x += (width + 3) / 2 * 2;  // smaller versions of the page keep them apart
    }
    const Colour around = Hex(size.rim ? kNight0 : 0xFFFFFF, 0);
    picture =
        Picture(kWidth, std::bit_ceil(uint32_t(y + row_height)), [=](Point) { return around; });
    for (const auto& [character, glyph] : glyphs) Draw(glyph, places[character], size);

    places[' '] = places[0xA0] = {0, 0, 0, 0, 4 * size.unit};
    for (int control = 0x80; control <= kLastControl; ++control)
      places.try_emplace(control, places[0x7F]);
    for (int character = kFirst; character <= kLast; ++character) places[character];
  }

  Picture picture;
  std::map<int, Place> places;

 private:
  void Draw(const Glyph& glyph, const Place& place, Size size) {
    for (int y = 0; y < size.height(); ++y)
      for (int x = 0; x < place.width; ++x) {
        Colour& pixel = picture.pixels[(place.y + y) * picture.width + place.x + x];
        pixel.a = glyph.At(x, y, size.rim);
        if (size.rim) pixel = Mix(pixel, Hex(0xFFFFFF, pixel.a), glyph.At(x, y));
      }
  }
};

std::string MakeFont(Size size) {
  const Page page(size);
  std::string bytes(20, '\0');
  Append<uint16_t>(bytes, kLast);
  for (int character = 0; character <= kLast; ++character)
    Append<uint16_t>(bytes, std::max(0, character - kFirst + 1));
  Append<uint32_t>(bytes, kLast - kFirst + 2);
  bytes.append(16, '\0');  // the first record stands for no glyph
  for (int character = kFirst; character <= kLast; ++character) {
    const Place& place = page.places.at(character);
    for (const int value : {place.x, place.y, place.x + place.width, place.y + size.height(),
                            place.before, place.width, place.width + place.after, 0})
      Append<uint16_t>(bytes, value);
  }
  return bytes;
}

}  // namespace

void Strokes::AddText(std::u16string_view text, Point at) {
  constexpr float kGap = 3, kBlank = 4;  // units
  for (const char16_t character : text) {
    Strokes letter(unit_);
    for (const Shape& shape : kShapes) {
      if (shape.character != character) continue;
      Add(shape.strokes, at);
      letter.Add(shape.strokes);
    }
    at.x += character == u' ' ? kBlank * unit_ : letter.right() + kGap * unit_;
  }
}

TITLE_FILE("data/fonts/text.fnt", MakeFont(kText));
TITLE_FILE("data/fonts/text.dds", Page(kText).picture.Dds());
TITLE_FILE("data/fonts/title.fnt", MakeFont(kTitle));
TITLE_FILE("data/fonts/title.dds", Page(kTitle).picture.Dds());
TITLE_FILE("data/fonts/small.fnt", MakeFont(kText));
TITLE_FILE("data/fonts/small.dds", Page(kText).picture.Dds());
TITLE_FILE("data/fonts/count.fnt", MakeFont(kCount));
TITLE_FILE("data/fonts/count.dds", Page(kCount).picture.Dds());
TITLE_FILE("data/fonts/huge.fnt", MakeFont(kHuge));
TITLE_FILE("data/fonts/huge.dds", Page(kHuge).picture.Dds());
TITLE_FILE("data/fonts/outlined.fnt", MakeFont(kOutlined));
TITLE_FILE("data/fonts/outlined.dds", Page(kOutlined).picture.Dds());
TITLE_FILE("data/fonts/popup.fnt", MakeFont(kPopup));
TITLE_FILE("data/fonts/popup.dds", Page(kPopup).picture.Dds());
TITLE_FILE("data/fonts/debug.fnt", MakeFont(kText));
TITLE_FILE("data/fonts/debug.dds", Page(kText).picture.Dds());

}  // namespace tests
