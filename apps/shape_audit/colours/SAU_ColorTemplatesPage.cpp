#include "colours/SAU_ColorTemplatesPage.h"

#include "SAU_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "gui/Layout.h"
#include "gui/StandardDialog.h"
#include "model/SAU_Messages.h"

namespace SAU {
namespace {
using LineC = GUI::ComboLineCtrlC;
using enum GUI::MessageDialogC::MessageBoxResultT;
enum CtrlT { CT_Templates = 1234, CT_Name, CT_Scale, CT_StopId, CT_StopDistance, CT_StopColor, CT_FixColor };
enum LayoutT { LT_SideBySide = 1, LT_Lines = 3 };
enum SubControllerT { CTL_Export = 1, CTL_Import };
enum MessageT { MSG_Exists = 8030, MSG_NoFile, MSG_Broken, MSG_Done, MSG_Full };
constexpr int CT_FirstUserTemplate = 7;
constexpr std::pair<int, TextTokenT> SYSTEM_TEMPLATES[] = {{1, V_SAU_CFG_TEMPLATE_1},  // the fourth is not offered
                                                           {2, V_SAU_CFG_TEMPLATE_2},
                                                           {3, V_SAU_CFG_TEMPLATE_3},
                                                           {5, V_SAU_CFG_TEMPLATE_5},
                                                           {6, V_SAU_CFG_TEMPLATE_6}};

int FindSystemScale(const StringC& name) {
  for (int id = 1; id <= ColorScale::SYSTEM_SCALES; ++id) {
    if (ColorScale::CreateSystemColorScale(id)->GetName() == name) return id;
  }
  return 0;
}

void TellFull() { Warn(MSG_Full, Text(M_SAU_TEMPLATES_FULL, uint32_t(ColorTemplates::MAX_TEMPLATES))); }

// Round the colour wheel, then the greys.
const std::vector<Rgb>& GetPalette() {
  static const auto palette = [] {
    std::vector<Rgb> colours;
    const auto add = [&](auto make) {
      for (int i = 0; i < 8; ++i) colours.push_back(make(uint8_t(32 * i), uint8_t(255 - 32 * i)));
    };
    add([](uint8_t up, uint8_t) { return Rgb{255, up, 0}; });
    add([](uint8_t, uint8_t down) { return Rgb{down, 255, 0}; });
    add([](uint8_t up, uint8_t) { return Rgb{0, 255, up}; });
    add([](uint8_t, uint8_t down) { return Rgb{0, down, 255}; });
    add([](uint8_t up, uint8_t) { return Rgb{up, 0, 255}; });
    add([](uint8_t up, uint8_t) { return Rgb{up, up, up}; });
    colours.push_back({255, 255, 255});
    return colours;
  }();
  return palette;
}
int FindNearest(Rgb colour) {
  const auto distance = [=](Rgb c) {
    const int r = c.red - colour.red, g = c.green - colour.green, b = c.blue - colour.blue;
    return r * r + g * g + b * b;
  };
  const auto& palette = GetPalette();
  return int(std::min_element(palette.begin(), palette.end(), [&](Rgb a, Rgb b) { return distance(a) < distance(b); }) -
             palette.begin());
}
}

ColorScaleTemplatesController::ColorScaleTemplatesController(std::shared_ptr<ColorScale> scale)
    : m_scale(std::move(scale)) {
  m_templates.Load();
  auto page = std::make_unique<GUI::DialogC>();
  auto* halves = page->SetLayout(std::make_unique<GUI::LayoutC>(LT_SideBySide));
  auto* lines = halves->Add(std::make_unique<GUI::LayoutC>(LT_Lines));
  const auto add = [&](CtrlT id, int kind, TextTokenT caption) {
    auto* line = lines->Add(std::make_unique<LineC>(kind));
    line->SetId(id);
    line->SetCaption(Text(caption));
    m_ctrls.Attach(line->GetSubject());
    return line;
  };
  m_uxTemplates = add(CT_Templates, LineC::IC_ComboBox, P_SAU_CFG_SELECT_TEMPLATE);
  m_uxName = add(CT_Name, LineC::IC_String, P_SAU_CFG_SELECT_TEMPLATE);
  m_uxStopId = add(CT_StopId, LineC::IC_ComboBox, P_SAU_CFG_COLOR_SCALE_STEP);
  m_uxStopDistance = add(CT_StopDistance, LineC::IC_Distance, P_SAU_CFG_COLOR_SCALE_DIST);
  m_uxStopColor = add(CT_StopColor, LineC::IC_ComboBox, P_SAU_CFG_COLOR_SCALE_COLOR);
  for (size_t i = 0; i < GetPalette().size(); ++i)
    m_uxStopColor->GetComboBoxInputCtrl()->AddItem(ColorToHtml(GetPalette()[i]), int(i));
  m_uxName->GetStringInputCtrl()->SetCharsCountMax(32);
  m_uxFixColor = lines->Add(std::make_unique<GUI::CheckBoxCtrlC>());
  m_uxFixColor->SetId(CT_FixColor);
  m_uxFixColor->SetText(Text(P_SAU_CFG_COLOR_FIX));
  m_ctrls.Attach(m_uxFixColor->GetSubject());
  m_uxColorScale = halves->Add(std::make_unique<ColorScaleCtrl>());
  m_uxColorScale->SetId(CT_Scale);
  AddDialog(1, std::move(page), true);
  EndEdit();
}

bool ColorScaleTemplatesController::CanRun(WhereToRunFlagT where) const { return where == WTR_Tab; }
void ColorScaleTemplatesController::OnControllerActivated() {
  m_uxColorScale->SetColorScale(*m_scale);
  ShowKeys();
  ControllerC::OnControllerActivated();
}

// --- the templates

void ColorScaleTemplatesController::FillTemplates() {
  GUI::ComboBoxCtrlC& box = *m_uxTemplates->GetComboBoxInputCtrl();
  if (FindSystemScale(m_scale->GetName()) == 0 && !m_templates.Find(m_scale->GetName())) m_templates.Save(*m_scale);
  box.RemoveAllItems();
  for (const auto& [id, text] : SYSTEM_TEMPLATES) box.AddItem(Text(text), id);
  int id = CT_FirstUserTemplate, selected = FindSystemScale(m_scale->GetName());
  for (const auto& scale : m_templates.GetScales()) {
    if (scale->GetName() == m_scale->GetName()) selected = id;
    box.AddItem(scale->GetName(), id++);
  }
  box.SetSelectedId(selected);
  ShowTemplate();
}
void ColorScaleTemplatesController::ShowTemplate() {
  const int id = m_uxTemplates->GetComboBoxInputCtrl()->GetSelectedId();
  if (id <= 0) return;
  m_scale = id < CT_FirstUserTemplate
                ? ColorScale::CreateSystemColorScale(id)
                : std::make_shared<ColorScale>(*m_templates.GetScales()[size_t(id - CT_FirstUserTemplate)]);
  m_uxColorScale->SetColorScale(*m_scale);
  ShowKeys();
}

bool ColorScaleTemplatesController::IsOwn() const {
  return m_uxTemplates->GetComboBoxInputCtrl()->GetSelectedId() >= CT_FirstUserTemplate;
}
void ColorScaleTemplatesController::ShowKeys() {
  const auto set = [this](int key, bool shown, const StringC& text) {
    if (shown)
      SetFunctionKey(key, text, this);
    else
      RemoveFunctionKey(key);
  };
  set(GUI::FK1, true, HostText(HOST_Continue));
  set(GUI::FK2, IsEditing() && m_editor->GetStops().size() + 2 <= ColorScale::MAX_STOPS,
      Text(K_SAU_CFG_COLOR_SCALE_INSERT));
  set(GUI::FK3, !IsEditing(), HostText(HOST_Edit));
  set(GUI::FK4, IsEditing() ? m_editor->GetShown().size() > 2 : IsOwn(), HostText(HOST_Delete));
  set(GUI::SHFK4, !IsEditing(), Text(K_SAU_TEMPLATE_LOAD));
  set(GUI::SHFK5, !IsEditing(), Text(K_SAU_TEMPLATE_SAVE));
  RefreshFunctionKeys();
}

// --- editing

void ColorScaleTemplatesController::BeginEdit() {
  const StringC shown = m_uxTemplates->GetComboBoxInputCtrl()->GetSelectedStr();
  m_editor.emplace(m_scale->GetStops());
  m_uxName->GetStringInputCtrl()->SetString(IsOwn() ? shown : StringC(L"~") + shown);
  m_uxTemplates->SetHidden(true);
  for (GUI::CtrlC* line : std::initializer_list<GUI::CtrlC*>{m_uxName, m_uxStopId, m_uxStopDistance, m_uxStopColor})
    line->SetHidden(false);
  m_uxName->SetFocus();
  SetTitle(Text(T_SAU_CFG_COLOR_SCALE_TEMPLATE_EDIT));
  ShowStops(m_editor->GetShown().front());
}
void ColorScaleTemplatesController::EndEdit() {
  m_editor.reset();
  m_uxTemplates->SetHidden(false);
  m_uxTemplates->SetFocus();
  for (GUI::CtrlC* line :
       std::initializer_list<GUI::CtrlC*>{m_uxName, m_uxStopId, m_uxStopDistance, m_uxStopColor, m_uxFixColor})
    line->SetHidden(true);
  SetTitle(Text(T_SAU_CFG_COLOR_SCALE_TEMPLATE_LOAD));
  FillTemplates();
}

size_t ColorScaleTemplatesController::GetStop() const {
  return size_t(std::max(0, m_uxStopId->GetComboBoxInputCtrl()->GetSelectedId()));
}
void ColorScaleTemplatesController::ShowStops(size_t selected) {
  GUI::ComboBoxCtrlC& box = *m_uxStopId->GetComboBoxInputCtrl();
  box.RemoveAllItems();
  int number = 0;
  for (const size_t stop : m_editor->GetShown()) box.AddItem(StringC(std::to_wstring(++number)), int(stop));
  if (!box.SetSelectedId(int(selected))) box.SetSelectedId(int(m_editor->GetShown().front()));
  ShowStop();
  ShowKeys();
}
void ColorScaleTemplatesController::ShowStop() {
  const size_t stop = GetStop();
  const auto [low, high] = m_editor->GetRange(stop);
  m_uxStopDistance->GetDistanceInputCtrl()->SetRangeStd(low, high);
  m_uxStopDistance->GetDistanceInputCtrl()->SetValueStd(m_editor->GetStops()[stop].value);
  m_uxStopColor->GetComboBoxInputCtrl()->SetSelectedId(FindNearest(m_editor->GetStops()[stop].color));
  m_uxFixColor->SetHidden(!m_editor->CanHaveBandBelow(stop));
  m_uxFixColor->SetChecked(m_editor->HasBandBelow(stop));
  ColorScale preview;
  if (preview.SetStops({}, m_editor->GetStops())) m_uxColorScale->SetColorScale(preview);
}

void ColorScaleTemplatesController::OnCtrl(int event, int id) {
  if (id == CT_Templates && event == GUI::CE_SelectionChanged) return ShowTemplate();
  if (!IsEditing()) return;
  const size_t stop = GetStop();
  if (id == CT_StopId && event == GUI::CE_SelectionChanged) ShowStop();
  if (id == CT_StopDistance && event == GUI::CE_EditEnd) {
    const double value = m_uxStopDistance->GetDistanceInputCtrl()->GetValueStd();
    if (!std::isnan(value)) m_editor->SetValue(stop, value);
    ShowStops(stop);
  }
  if (id == CT_StopColor && event == GUI::CE_SelectionChanged) {
    m_editor->SetColor(stop, GetPalette()[size_t(m_uxStopColor->GetComboBoxInputCtrl()->GetSelectedId())]);
    ShowStop();
  }
  if (id == CT_FixColor && event == GUI::CE_Toggled) {
    const size_t before = m_editor->GetStops().size();
    m_editor->SetBandBelow(stop, m_uxFixColor->IsChecked());
    ShowStops(stop + m_editor->GetStops().size() - before);
  }
}

// --- keys

void ColorScaleTemplatesController::OnF1Pressed() {
  if (!IsEditing()) {  // the settings around it
    if (GetParent()) return GetParent()->OnF1Pressed();
    Close(GUI::EC_KEY_CONT);
    return;
  }
  ColorScale edited;
  const StringC name = m_uxName->GetStringInputCtrl()->GetString();
  if (name.IsEmpty() || !edited.SetStops(name, m_editor->GetStops())) return GUI::ShowInfo(HostText(HOST_ValueMissing));
  if (!m_templates.Save(edited)) return TellFull();
  QTN_ASSERT(m_templates.Store());
  m_scale = std::make_shared<ColorScale>(edited);
  EndEdit();
}
bool ColorScaleTemplatesController::ConfirmClose(bool esc) {
  if (!esc || !IsEditing()) return ControllerC::ConfirmClose(esc);
  EndEdit();
  return false;
}
void ColorScaleTemplatesController::OnF2Pressed() {
  if (IsEditing()) ShowStops(m_editor->Insert(GetStop()));
}
void ColorScaleTemplatesController::OnF3Pressed() {
  if (!IsEditing()) BeginEdit();
}
void ColorScaleTemplatesController::OnF4Pressed() {
  if (IsEditing()) {  // the next lower one takes its number
    const auto above = std::ranges::count_if(m_editor->GetShown(), [this](size_t stop) { return stop > GetStop(); });
    m_editor->Remove(GetStop());
    const auto shown = m_editor->GetShown();
    return ShowStops(shown[std::min(size_t(above), shown.size() - 1)]);
  }
  if (GUI::ShowHostMessage(MESSAGE_AskDelete, 0, m_scale->GetName()) != MBR_Yes) return;
  m_templates.Remove(m_scale->GetName());
  QTN_ASSERT(m_templates.Store());
  m_scale = ColorScale::CreateSystemColorScale(1);
  FillTemplates();
}

void ColorScaleTemplatesController::ShowSampleHistogram() {
  static const std::vector<double> values{-0.021, 0, 0, 0.021, 0.021, 0.021, 0.021};
  static uint8_t classes = 0;  // one more each time
  const auto& stops = m_scale->GetStops();
  m_uxColorScale->SetHistogram(
      ComputeHistogram({values}, GetEqualClasses(stops.front().value, stops.back().value, values.size(), classes++)));
}

// --- to and from a device

ToDeviceController::ToDeviceController(unsigned title, unsigned info, unsigned caption) {
  SetTitle({SAU_APP_ID, title});
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_device = page->AddCtrl(std::make_unique<ABL::MemoryDeviceCtrlC>());
  m_device->SetId(1);
  m_device->SetCaption(HostText(caption));
  page->AddCtrl(std::make_unique<GUI::TextCtrlC>())
      ->SetText(StringC::Formatted(StringC(SAU_APP_ID, info).c_str(), ColorTemplates::FILE_NAME));
  AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
}
StringC ToDeviceController::GetPath() const {
  const StringC folder = IO::Utils::GetFolderPath(m_device->GetSelectedMemDevice(), IO::Utils::F_Data);
  return folder.IsEmpty() ? StringC() : IO::Path::Combine(folder, ColorTemplates::FILE_NAME);
}
StringC ToDeviceController::GetName() const { return m_device->GetComboBoxInputCtrl()->GetSelectedStr(); }

void ColorScaleTemplatesController::OnSHF4Pressed() {
  RemoveController(CTL_Import);
  QTN_ASSERT(Run(CTL_Import, [] {
    return std::make_unique<ToDeviceController>(T_SAU_IMPORT_COLOR_SCALES, L_SAU_IMPORT_COLOR_SCALES_INFO,
                                                HOST_FromDevice);
  }));
}
void ColorScaleTemplatesController::OnSHF5Pressed() {
  RemoveController(CTL_Export);
  QTN_ASSERT(Run(CTL_Export, [] {
    return std::make_unique<ToDeviceController>(T_SAU_EXPORT_COLOR_SCALES, L_SAU_EXPORT_COLOR_SCALES_INFO,
                                                HOST_ToDevice);
  }));
}
void ColorScaleTemplatesController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  const auto* device = dynamic_cast<ToDeviceController*>(GetController(id));
  if (!device || result != GUI::EC_KEY_CONT || device->GetPath().IsEmpty()) return;
  if (id == CTL_Export) Export(device->GetPath(), device->GetName());
  if (id == CTL_Import) Import(device->GetPath(), device->GetName());
}

void ColorScaleTemplatesController::Export(const StringC& path, const StringC& device) {
  const auto ask = [&] { return GUI::Ask(MSG_Exists, Text(M_SAU_CONFIRM_OVERWRITE_FILE, ColorTemplates::FILE_NAME)); };
  if (IO::File::Exists(path) && !ask()) return;
  const bool isDone = m_templates.Export(path.ToPath());
  GUI::ShowMessage(isDone ? GUI::MessageDialogC::MT_Info : GUI::MessageDialogC::MT_Error,
                   isDone ? MSG_Done : MSG_Broken,
                   isDone ? Text(M_SAU_COLORSCALE_EXPORTED, uint32_t(m_templates.GetScales().size()), device)
                          : Text(M_SAU_FILE_NOT_WRITTEN));
}

void ColorScaleTemplatesController::Import(const StringC& path, const StringC& device) {
  if (!IO::File::Exists(path)) {
    Warn(MSG_NoFile, Text(M_SAU_COLORSCALE_IMPORT_DONTEXIST, ColorTemplates::FILE_NAME));
    return;
  }
  ColorTemplates::ScalesT scales;
  if (!ColorTemplates::Read(path.ToPath(), scales)) {
    Warn(MSG_Broken, Text(M_SAU_COLORSCALE_IMPORT_ERR));
    return;
  }
  uint32_t count = 0;
  bool isFull = false;
  for (const auto& scale : scales) {
    const bool isWanted = !m_templates.Find(scale->GetName()) ||
                          GUI::Ask(MSG_Exists, Text(M_SAU_CONFIRM_OVERWRITE_TEMPLATE, scale->GetName()));
    const bool isSaved = isWanted && m_templates.Save(*scale);
    count += isSaved;
    isFull |= isWanted && !isSaved;
  }
  QTN_ASSERT(m_templates.Store());
  m_scale = ColorScale::CreateSystemColorScale(1);
  FillTemplates();
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, MSG_Done, Text(M_SAU_COLORSCALE_IMPORTED, count, device));
  if (isFull) TellFull();
}
}
