#include "game/ui/menu.h"

#include <algorithm>
#include <mutex>

#include "game/core/characters.h"
#include "game/data/key_value_fields.h"
#include "game/data/settings_object.h"
#include "game/data/string_table.h"
#include "game/engine/display_size.h"
#include "game/engine/resource_cache.h"
#include "game/engine/tuning_value.h"
#include "game/render/language_font.h"
#include "game/render/render_context.h"
#include "game/scene/definition.h"
#include "game/scene/motion_path.h"
#include "game/scene/resource_node.h"
#include "game/scene/text_element.h"
#include "game/scene/visual.h"
#include "game/ui/layout.h"

namespace tavrin {
namespace {

constexpr title::Text kLanguagePath{0x82028700};
constexpr title::Text kModelExtension{0x820292B0}, kLayoutExtension{0x820292B8};
constexpr title::WideText kJoinedStart{0x820292C4}, kJoinedSeparator{0x820292C0};
constexpr title::Float kFarAway{0x8200A7D0};

constexpr KeyField<MenuItem> kItemFields[] = {
    {0x82028858, Field<&MenuItem::label_key>},     {0x8202884C, Field<&MenuItem::caption>},
    {0x82028840, Field<&MenuItem::target>},        {0x8201FF20, Field<&MenuItem::action>},
    {0x82028830, Field<&MenuItem::parameter>},     {0x82028824, Field<&MenuItem::icon_file>},
    {0x8201E84C, Field<&MenuItem::font>},          {0x82028814, Field<&MenuItem::label_size>},
    {0x82028800, Field<&MenuItem::selected_size>}, {0x820287EC, Field<&MenuItem::icon_offset>},
    {0x820287DC, Field<&MenuItem::icon_scale>},    {0x82010490, Field<&MenuItem::enter_effect>},
    {0x820287C8, Field<&MenuItem::leave_effect>},  {0x820287B4, Field<&MenuItem::activate_effect>},
    {0x820287A4, Field<&MenuItem::selectable>},    {0x82028790, Field<&MenuItem::fourth_text>},
    {0x82028778, Field<&MenuItem::fifth_text>},    {0x82028764, Field<&MenuItem::extra_pair>},
    {0x8202874C, Field<&MenuItem::extra_vector>},  {0x8202873C, Field<&MenuItem::shown_tuning>},
    {0x82028728, Field<&MenuItem::value_offset>},  {0x82028714, Field<&MenuItem::label_align>},
};

template <auto kField, auto kPart>
bool ReadPart(KeyValueFile* file, const char* key, Menu* menu) {
  return ReadValue(file, key, &(menu->*kField.*kPart));
}

constexpr KeyField<Menu> kMenuFields[] = {
    {0x82025820, Field<&Menu::render_context>},
    {0x8201E9A4, Field<&Menu::row_spacing>},
    {0x820292A4, Field<&Menu::column_step>},
    {0x82022B48, Field<&Menu::colour>},
    {0x8202928C, Field<&Menu::selected_colour>},
    {0x82029274, Field<&Menu::enter_path_file>},
    {0x8202925C, Field<&Menu::leave_path_file>},
    {0x82029250, Field<&Menu::title_key>},
    {0x82029240, Field<&Menu::title_font>},
    {0x82029228, Field<&Menu::title_position>},
    {0x82029214, Field<&Menu::title_size>},
    {0x82029200, Field<&Menu::title_colour>},
    {0x820291E8, Field<&Menu::caption_position>},
    {0x820291D8, Field<&Menu::caption_font>},
    {0x820291C4, Field<&Menu::caption_size>},
    {0x820291B0, Field<&Menu::caption_wrap_width>},
    {0x8202919C, Field<&Menu::caption_colour>},
    {0x82022B30, ReadPart<&Menu::backdrop, &MenuBackdrop::texture>},
    {0x82029184, ReadPart<&Menu::backdrop, &MenuBackdrop::position>},
    {0x82029170, ReadPart<&Menu::backdrop, &MenuBackdrop::size>},
    {0x82029158, ReadPart<&Menu::overlay, &MenuBackdrop::texture>},
    {0x82029140, ReadPart<&Menu::overlay, &MenuBackdrop::position>},
    {0x8202912C, ReadPart<&Menu::overlay, &MenuBackdrop::size>},
    {0x82029114, Field<&Menu::corner_colours, 0>},
    {0x820290FC, Field<&Menu::corner_colours, 1>},
    {0x820290E4, Field<&Menu::corner_colours, 2>},
    {0x820290CC, Field<&Menu::corner_colours, 3>},
    {0x820290B8, Field<&Menu::spare_text_1>},
    {0x820290A4, Field<&Menu::spare_vector_1>},
    {0x82029094, Field<&Menu::spare_pair>},
    {0x82029080, Field<&Menu::spare_text_2>},
    {0x8202906C, Field<&Menu::joined_keys, 0>},
    {0x82029058, Field<&Menu::joined_keys, 1>},
    {0x82029044, Field<&Menu::joined_keys, 2>},
    {0x82029030, Field<&Menu::joined_keys, 3>},
    {0x82029020, Field<&Menu::joined_font>},
    {0x8202900C, Field<&Menu::joined_size>},
    {0x82028FF8, Field<&Menu::joined_offset>},
    {0x82028FE0, Field<&Menu::spare_vector_2>},
    {0x82021210, Field<&Menu::items>},
};

int32_t MenuLanguageFilePath(Menu* menu, PathBuffer* path) {
  *path = PathForLanguage(kLanguagePath, menu->name());
  return static_cast<int32_t>(std::strlen(path->c_str()));
}

RefPtr<SceneNode> GetMenuItemVisual(Menu* menu) { return menu->node; }

void AddChild(Menu* menu, RefPtr<SceneNode> node) {
  if (node) menu->node->children.push_back(std::move(node));
}

RefPtr<TextElement> MakeText(const PathBuffer& font, TextAlign align, TextVerticalAlign vertical,
                             const Colour& colour, float size, const Vector3& position) {
  const RefPtr<TextElement> text = new TextElement;
  if (!text) return nullptr;
  text->SetFont(GetFontForLanguage(font.c_str()).get());
  text->align = align;
  text->vertical_align = vertical;
  text->depth_write = false;
  text->depth_test = 0;
  text->colour = colour;
  text->size = size;
  text->SetPosition(position);
  return text;
}

void BuildBackdrop(Menu* menu, MenuBackdrop& backdrop) {
  backdrop.visual.Reset();
  if (backdrop.texture.empty()) return;
  backdrop.visual = new Visual;
  if (!backdrop.visual) return;
  backdrop.visual->SetTextureByName(backdrop.texture.c_str());
  backdrop.visual->SetPosition(backdrop.position);
  backdrop.visual->size = Float2(backdrop.size) * kPixel;
  AddChild(menu, backdrop.visual);
}

// Joins up to four texts into one.
void BuildJoinedText(Menu* menu) {
  menu->joined_text.Reset();
  if (!menu->joined_marks[0]) return;
  const Float3 position = Float3(menu->overlay.position) + Float3(menu->joined_offset) * kPixel;
  menu->joined_text = MakeText(menu->joined_font, TextAlign::kRight, TextVerticalAlign::kMiddle,
                               kWhite, menu->joined_size, position);
  if (!menu->joined_text) return;
  std::string text = ToUtf8(kJoinedStart);
  if (const RefPtr<StringTable> table = GetLanguageTexts()) {
    for (const PathBuffer& key : menu->joined_keys)
      if (const WideUnit* const part = table->Find(key.c_str()))
        text += ToUtf8(part) + ToUtf8(kJoinedSeparator);
  }
  const WideText<260> wide{ToUtf16(text)};
  menu->joined_text->SetWideText(wide.c_str());
  AddChild(menu, menu->joined_text);
}

RefPtr<SceneNode> MakeIcon(const char* file) {
  if (StrStrNoCase(file, kModelExtension)) {
    const RefPtr<ResourceNode> node = new ResourceNode;
    if (node) node->SetResourceByName(file);
    return node;
  }
  if (!StrStrNoCase(file, kLayoutExtension)) return nullptr;
  return LoadLayout(file);
}

void BuildItem(Menu* menu, MenuItem& item, float x, float y) {
  const PathBuffer& font = item.font.empty() ? GetSettings()->default_font : item.font;
  item.label = MakeText(font, static_cast<TextAlign>(+item.label_align), TextVerticalAlign::kMiddle,
                        menu->colour, item.label_size, {x, y, 0});
  if (item.label) {
    item.label->tracks_world = true;  // effects start there
    item.label->SetTextByKey(item.label_key.c_str());
  }
  item.icon = MakeIcon(item.icon_file.c_str());
  if (item.icon) {
    Matrix place = item.icon->local;
    place.position() = Float3(item.icon_offset) + Float3{x, y, 0};
    place.Scale(item.icon_scale);
    item.icon->SetLocal(place);
  }
  item.enter_definition = FindDefinition(item.enter_effect.c_str());
  item.leave_definition = FindDefinition(item.leave_effect.c_str());
  item.activate_definition = FindDefinition(item.activate_effect.c_str());
  if (!item.shown_tuning.empty()) {
    item.tuning_value = GetOrCreateTuningValue(item.shown_tuning.c_str());
    item.value_text = MakeText(font, TextAlign::kCentre, TextVerticalAlign::kMiddle, menu->colour,
                               item.label_size, {MulAdd(item.value_offset, kPixel, x), y, 0});
    if (item.value_text) item.value_text->SetText("");
    AddChild(menu, item.value_text);
  }
  AddChild(menu, item.label);
  AddChild(menu, item.icon);
}

// The first entry is at the top, and their middle where the menu is.
void BuildItems(Menu* menu) {
  auto& items = menu->items;
  const uint32_t count = items.size();
  if (menu->selected >= count) menu->selected = 0;
  menu->selected = menu->FindSelectableItem(menu->selected);
  const float bottom = -0.5f * static_cast<float>(count - 1) * menu->row_spacing;
  for (uint32_t i = 0; i < count; ++i) {
    const auto row = static_cast<float>(count - 1 - i);
    BuildItem(menu, items[i], static_cast<float>(i) * menu->column_step,
              MulAdd(row, menu->row_spacing, bottom));
    menu->HighlightItem(&items[i], i == menu->selected && items[i].IsSelectable());
  }
}

// Makes what is shown from the file. Players may already be in the menu when it is loaded again.
void BuildMenu(Menu* menu) {
  if (!menu->named) return;
  std::scoped_lock guard(menu->lock);
  menu->items.clear();
  {
    PathBuffer path;
    MenuLanguageFilePath(menu, &path);
    KeyValueFile file(path.c_str());
    ReadAllFields(&file, menu);
  }
  for (PathBuffer* font : {&menu->title_font, &menu->caption_font, &menu->joined_font})
    if (font->empty()) *font = GetSettings()->default_font;
  menu->enter_path = GetOrLoadResource<MotionPath>(menu->enter_path_file.c_str());
  menu->leave_path = GetOrLoadResource<MotionPath>(menu->leave_path_file.c_str());

  // One that is loaded again stays where it is.
  const RefPtr<SceneNode> before = menu->node;
  menu->node = new SceneNode;
  if (!menu->node) return;
  if (before)
    menu->node->SetLocal(before->local);
  else
    menu->node->SetPosition({kFarAway, kFarAway, kFarAway});
  menu->node->visible = before && before->visible;
  BuildBackdrop(menu, menu->backdrop);
  BuildBackdrop(menu, menu->overlay);
  BuildJoinedText(menu);
  menu->title = MakeText(menu->title_font, TextAlign::kLeft, TextVerticalAlign::kTop,
                         menu->title_colour, menu->title_size, menu->title_position);
  if (menu->title) menu->title->SetTextByKey(menu->title_key.c_str());
  AddChild(menu, menu->title);
  menu->caption = MakeText(menu->caption_font, TextAlign::kLeft, TextVerticalAlign::kTop,
                           menu->caption_colour, menu->caption_size, menu->caption_position);
  AddChild(menu, menu->caption);
  BuildItems(menu);
  menu->ShowCaption();
  menu->SetLayer(before ? +before->layer : 0);
  if (const auto context = GetOrLoadResource<RenderContext>(menu->render_context.c_str()))
    context->AddDrawable(menu->node.get());
}

}  // namespace

bool MenuItem::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kItemFields);
}
bool Menu::ReadFields(KeyValueFile* file) { return tavrin::ReadFields(file, this, kMenuFields); }

void Menu::SetVisible(bool visible) {
  std::scoped_lock guard(lock);
  if (node) node->visible = visible;
}

// The texts lie where all texts do, or higher when the menu itself does.
void Menu::SetLayer(int32_t layer) {
  std::scoped_lock guard(lock);
  if (!node) return;
  node->SetLayer(layer);
  const int32_t texts = std::max(TextElement::kLayer, layer + 2);
  for (const auto& child : node->children) child->SetLayer(texts);
  if (backdrop.visual) backdrop.visual->SetLayer(layer);
  if (overlay.visual) overlay.visual->SetLayer(layer + 1);
  for (const MenuItem& item : items)
    if (item.icon) item.icon->SetLayer(layer + 1);
}

GUEST_ALIAS(0x821D97C8, MenuConstruct, guest::Construct<Menu>);
GUEST_ALIAS(0x821D9DB0, MenuDestruct, guest::Destruct<Menu>);
GUEST_ALIAS(0x821DA1F0, MenuDeletingDestruct, guest::Delete<Menu>);
GUEST_ALIAS(0x821D9DA0, MenuDeletingDestructThunk, DeleteByName);
GUEST_ALIAS(0x821D7BA8, MenuItemConstruct, guest::Construct<MenuItem>);
GUEST_ALIAS(0x821D7330, MenuItemDestruct, guest::Destruct<MenuItem>);
GUEST_ALIAS(0x8210F830, GetOrCreateServiceType16, GetOrLoadResource<Menu>);
GUEST_ALIAS(0x821D8360, LoadRenderContextByName, GetOrLoadResource<RenderContext>);
GUEST_ALIAS(0x821DAA28, ReadMenuDescription, ReadAllFields<Menu>);
GUEST_ALIAS(0x821DA510, ReadMenuKeys, Menu::ReadFields);
GUEST_ALIAS(0x821DA320, ReadMenuItemList, ReadValue<Vector<MenuItem>>);
GUEST_ALIAS(0x821D71F0, ReadMenuItemBody, ReadValue<MenuItem>);
GUEST_ALIAS(0x821D6F18, ReadMenuItemKeys, MenuItem::ReadFields);
GUEST_ALIAS(0x821D6720, MenuItemCount, Vector<MenuItem>::size);
GUEST_ALIAS(0x821D6748, ForwardShownFlag, Menu::SetVisible);
GUEST_ALIAS(0x821D6DD8, MenuForwardNodeCall, Menu::SetLayer);
GUEST_FUNCTION(0x821A00C8, GetMenuItemVisual);
GUEST_FUNCTION(0x821D66C0, MenuLanguageFilePath);
GUEST_FUNCTION(0x821DAAE8, BuildMenu);
GUEST_TABLE(Menu, guest::TablePlaces(0x82028DB0, 0x82028DD4),
            {kGetClassRecord, Fn<GetClassRecord<0x826A22EC>>}, {kGetKind, Fn<GetKindOf<Menu>>},
            {kCompleteLoad, Fn<BuildMenu>}, {kGetSourcePath, Fn<MenuLanguageFilePath>});

}  // namespace tavrin
