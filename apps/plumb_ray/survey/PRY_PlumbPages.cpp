#include "survey/PRY_PlumbPages.h"

#include "PRY_Texts.h"
#include "gui/Config.h"
#include "gui/Menu.h"

namespace PRY {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum PropertyT {
  P_Run = 1,
  P_OffsetX,
  P_OffsetXStr,
  P_OffsetY,
  P_OffsetYStr,
  P_OffsetZ,
  P_OffsetZStr,
  P_SafeZone,
  P_ScaleStr,
  P_Radius  // of the outer ring: the document chooses it
};
constexpr int RUN_NewOffsets = 2, EVENT_ByDocument = 16, FILL = 5;
constexpr double NOTHING = 99'999'999;

StringC Length(double metres) { return GUI::Value2String(metres, LineC::IC_Distance, true); }
}

// ---- bull's eye

BullEyeCtrl::BullEyeCtrl()
    : DeclarativeCtrlC(GUI::GetAppResourceUrl(PRY_APP_ID, L"BullEyeCtrl.qml")),
      m_units([this](int, int) {
        RefreshTexts();
        RefreshScaleText();
      }),
      m_changes([this](int property, int event) {
        if (property == P_Radius && event == EVENT_ByDocument) RefreshScaleText();
      }) {
  RegisterProperty(P_Run, "run", 0);
  RegisterProperty(P_OffsetX, "offsetX", NOTHING);
  RegisterProperty(P_OffsetXStr, "offsetXStr", StringC());
  RegisterProperty(P_OffsetY, "offsetY", NOTHING);
  RegisterProperty(P_OffsetYStr, "offsetYStr", StringC());
  RegisterProperty(P_OffsetZ, "offsetZ", NOTHING);
  RegisterProperty(P_OffsetZStr, "offsetZStr", StringC());
  RegisterProperty(P_SafeZone, "safeZone", -1.0);
  RegisterProperty(P_ScaleStr, "scaleStr", StringC());
  RegisterProperty(P_Radius, "radioRoundWr", 0.0);
  m_units.Attach(GUI::ConfigC::Instance()->GetSubject());
  m_changes.Attach(GetPropertySubject());
}

void BullEyeCtrl::SetSafeZone(double radius) { SetProperty(P_SafeZone, radius); }

void BullEyeCtrl::SetOffsets(double dx, double dy, double dz) {
  SetProperty(P_OffsetX, dx);
  SetProperty(P_OffsetY, dy);
  SetProperty(P_OffsetZ, dz);
  RefreshTexts();
  RefreshScaleText();
  SetProperty(P_Run, RUN_NewOffsets);
}

// Without a sign: the document shows by an arrow where the prism lies.
void BullEyeCtrl::RefreshTexts() {
  for (const auto& [number, text] :
       {std::pair(P_OffsetX, P_OffsetXStr), {P_OffsetY, P_OffsetYStr}, {P_OffsetZ, P_OffsetZStr}}) {
    const double offset = GetNumber(number);
    SetProperty(text, std::abs(offset) < NO_VALUE ? Length(std::abs(offset)) : StringC(L"-----"));
  }
}

void BullEyeCtrl::RefreshScaleText() {
  const bool isDrawn = std::abs(GetNumber(P_OffsetX)) < NO_VALUE && GetNumber(P_Radius) > 0;
  SetProperty(P_ScaleStr, isDrawn ? Length(GetNumber(P_Radius)) : StringC());
}

// ---- page with the bull's eye

VerticalPlumbDialog::VerticalPlumbDialog(AppModel* model)
    : m_model(model), m_uxPlumb(SetLayout(std::make_unique<GUI::LayoutC>(FILL))->Add(std::make_unique<BullEyeCtrl>())) {
  m_uxPlumb->SetId(1);
}

void VerticalPlumbDialog::RefreshControls() {
  DialogC::RefreshControls();
  const auto& s = m_model->GetConfigModel().settings;
  m_uxPlumb->SetSafeZone(s.checkTolerance ? s.tolerance : -s.tolerance);
  const PrismCalcResult& result = m_model->GetCalcResult();
  if (result.valid)
    m_uxPlumb->SetOffsets(result.deltaX, result.deltaY, GMP::IsNAN(result.deltaZ) ? NOTHING : result.deltaZ);
  else
    m_uxPlumb->SetOffsets(NOTHING, NOTHING, NOTHING);
}

// ---- page with the figures

namespace {
enum InfoT { L_DeltaX = 2, L_DeltaY, L_DeltaZ, L_MeasTime, L_NextTime, L_Name, L_RefX, L_RefY, L_RefZ };

void ShowLength(const GUI::DialogC& dialog, int id, double metres) {
  auto* input = dialog.GetCtrlAs<LineC>(id)->GetDistanceInputCtrl();
  GMP::IsNAN(metres) ? input->SetEmpty() : input->SetValue(metres);
}
void ShowText(const GUI::DialogC& dialog, int id, const StringC& text) {
  dialog.GetCtrlAs<LineC>(id)->GetStringInputCtrl()->SetString(text);
}
StringC TimeText(double day) { return day > 0 ? GUI::Date2String(day) + L" " + GUI::Time2String(day) : StringC(); }
}

InfoDialog::InfoDialog(AppModel* model) : m_model(model) {
  const auto add = [this](int id, int kind, const StringC& caption) {
    GUI::AddOutput(*this, kind, caption)->SetId(id);
  };
  const auto addPair = [&](const std::pair<int, TextTokenT>& easting, const std::pair<int, TextTokenT>& northing) {
    const auto [first, second] = GUI::InPlanOrder(easting, northing);
    for (const auto& [id, caption] : {first, second}) add(id, LineC::IC_Distance, Text(caption));
    return first.first;
  };
  const int delta = addPair({L_DeltaX, P_PRY_DELTA_X}, {L_DeltaY, P_PRY_DELTA_Y});
  add(L_DeltaZ, LineC::IC_Distance, HostText(HOST_HeightDifference));
  add(L_MeasTime, LineC::IC_String, Text(P_PRY_MEAS_TIME));
  add(L_NextTime, LineC::IC_String, Text(P_PRY_NEXT_MEAS_TIME));
  add(L_Name, LineC::IC_String, Text(P_PRY_REFERENCE));
  addPair({L_RefX, P_PRY_REFERENCE_X}, {L_RefY, P_PRY_REFERENCE_Y});
  add(L_RefZ, LineC::IC_Distance, Text(P_PRY_REFERENCE_Z));
  QTN_ASSERT(Group(delta, L_DeltaZ));
  QTN_ASSERT(Group(L_MeasTime, L_NextTime));
  QTN_ASSERT(Group(L_Name, L_RefZ));
}

void InfoDialog::RefreshControls() {
  StandardDialogC::RefreshControls();
  const PrismCalcResult& result = m_model->GetCalcResult();
  const ReferenceT& reference = m_model->GetReference();
  ShowLength(*this, L_DeltaX, result.valid ? result.deltaX : GMP::NaN());
  ShowLength(*this, L_DeltaY, result.valid ? result.deltaY : GMP::NaN());
  ShowLength(*this, L_DeltaZ, result.valid ? result.deltaZ : GMP::NaN());
  ShowText(*this, L_MeasTime, TimeText(result.measurement.GetTime()));
  ShowText(*this, L_NextTime, TimeText(m_model->GetNextMeasTime()));
  ShowText(*this, L_Name, reference.name);
  ShowLength(*this, L_RefX, reference.place.x);
  ShowLength(*this, L_RefY, reference.place.y);
  ShowLength(*this, L_RefZ, reference.place.z);
}
}
