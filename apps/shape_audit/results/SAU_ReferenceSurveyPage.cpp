#include "results/SAU_ReferenceSurveyPage.h"

#include "SAU_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/ComboLine.h"
#include "gui/Config.h"
#include "measure/GblMeasurement.h"

namespace SAU {
namespace {
using LineC = GUI::ComboLineCtrlC;
constexpr int DLG_Values = 101, CTL_Scale = 1;  // survey screens number their own pages from 1
}

PlaceLinesC::PlaceLinesC(GUI::StandardDialogC& page) : m_page(page) {
  for (const auto& [item, caption] : {std::pair<int, StringC>(MI_Easting, HostText(HOST_Easting)),
                                      {MI_Northing, HostText(HOST_Northing)},
                                      {MI_Height, HostText(HOST_Height)},
                                      {MI_ProjectedEasting, Text(P_SAU_PRJ_EASTING)},
                                      {MI_ProjectedNorthing, Text(P_SAU_PRJ_NORTHING)},
                                      {MI_ProjectedHeight, Text(P_SAU_PRJ_HEIGHT)}})
    GUI::AddOutput(page, LineC::IC_Distance, caption)->SetId(item);
  PutInOrder();
  m_settings.Attach(GUI::ConfigC::Instance()->GetSubject());
}
void PlaceLinesC::PutInOrder() {
  for (const int easting : {MI_Easting, MI_ProjectedEasting}) {
    GUI::CtrlC* const height = m_page.GetCtrl(easting + 2);
    const auto [first, second] = GUI::InPlanOrder(m_page.GetCtrl(easting), m_page.GetCtrl(easting + 1));
    for (GUI::CtrlC* line : {first, second}) {
      m_page.RemoveCtrl(line);
      m_page.InsertBeforeCtrl(height, line);
    }
    m_page.Group(first, height);
  }
}

ReferenceSurveyPage::ReferenceSurveyPage(AppModel& model, ABL::SurveyModelC* survey) : m_model(model) {
  const struct {
    int item, kind;
    StringC caption;
  } lines[] = {{MI_PointName, LineC::IC_String, HostText(HOST_PointId)},
               {MI_DistDiff, LineC::IC_Distance, Text(P_SAU_PRJ_DISTANCE)},
               {MI_Radius, LineC::IC_Distance, Text(P_SAU_PRJ_RADIO)},
               {MI_DistAlongLine, LineC::IC_Distance, Text(P_SAU_PRJ_DIST_ALONG_LINE)},
               {MI_DistA, LineC::IC_Distance, Text(P_SAU_PRJ_DIST_A)},
               {MI_DistB, LineC::IC_Distance, Text(P_SAU_PRJ_DIST_B)},
               {MI_DistC, LineC::IC_Distance, Text(P_SAU_PRJ_DIST_C)},
               {MI_Chainage, LineC::IC_Chainage, Text(P_SAU_PRJ_CHAINAGE)},
               {MI_OffsetHz, LineC::IC_Distance, Text(P_SAU_PRJ_OFFSET_HZ)},
               {MI_OffsetVt, LineC::IC_Distance, Text(P_SAU_PRJ_OFFSET_VT)},
               {MI_IfcName, LineC::IC_String, Text(P_SAU_IFC_NAME)},
               {MI_IfcClass, LineC::IC_String, Text(P_SAU_IFC_CLASS)}};
  QTN_ASSERT(SetModel(&model));
  auto page = std::make_unique<GUI::StandardDialogC>();
  m_page = page.get();
  for (const auto& entry : lines) {
    GUI::AddOutput(*page, entry.kind, entry.caption)->SetId(entry.item);
    if (entry.item != MI_DistDiff) continue;
    m_scale = page->AddCtrl(std::make_unique<ColorScaleHorizontalCtrl>());
    m_scale->SetId(CTL_Scale);
    if (dynamic_cast<GBL::SurveyModelC*>(survey)) GUIEx::AddHostLine(*page, ABL::LINE_QUALITY_3D, survey);
  }
  for (const auto& [top, last] : {std::pair<int, int>(MI_DistDiff, MI_DistDiff),
                                  {MI_Radius, MI_DistC},
                                  {MI_Chainage, MI_OffsetVt},
                                  {MI_IfcName, MI_IfcClass}})
    page->Group(top, last);
  m_places.emplace(*page);
  for (int item = MI_PointName; item <= MI_IfcClass; ++item) m_items.Attach(model.GetItemSubject(item));
  AddDialog(DLG_Values, std::move(page), true);
  ShowLines();
}
bool ReferenceSurveyPage::CanRun(WhereToRunFlagT where) const { return where == WTR_Tab; }
void ReferenceSurveyPage::OnPageShown() {
  GControllerC::OnPageShown();
  ShowLines();
}
void ReferenceSurveyPage::ShowColours() { m_scale->SetColorScale(*m_model.GetConfigModel()->GetColorScale()); }
void ReferenceSurveyPage::ShowLines() {
  for (int item = MI_PointName; item <= MI_IfcClass; ++item) {
    if (GUI::CtrlC* line = m_page->GetCtrl(item)) line->SetHidden(item != MI_DistDiff && m_model.IsItemEmpty(item));
  }
  double deviation = GMP::NaN();
  m_model.GetItemVal(MI_DistDiff, deviation);
  m_scale->SetHidden(std::isnan(deviation));
  m_scale->SetValue(deviation);
}
}
