#include "inventory/survey/ATY_ItemSurvey.h"

#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Menu.h"
#include "inventory/rules/ATY_Messages.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/Values.h"

namespace ATY {
namespace {
enum { DLG_Averaging = 2, KIND_Item = 130 };

ABLEx::SurveySetupT MakeSetup(const InventoryModelC& model, const StringC& recordName) {
  ABLEx::SurveySetupT setup{.AppId = model.GetSetup().appId, .RecordName = recordName, .ResultKind = KIND_Item};
  setup.AverageId = ItemSurveyC::CTL_Average;
  setup.Masks = setup.CodingPage = false;
  setup.TpsKeys.StopFirst = setup.TpsKeys.TurnWithoutEdm = true;
  setup.TpsKeys.AveragingDialog = DLG_Averaging;
  setup.GnssKeys.AskOnBack = false;
  setup.GnssKeys.PointIdKey = CPI::Sensor()->HasFeature(CPI::FEATURE_RunningGnssIds);
  return setup;
}
}

ItemSurveyC::ItemSurveyC(InventoryModelC* model, const StringC& recordName)
    : SurveyControllerC(MakeSetup(*model, recordName)), m_inventory(model) {}
InventoryModelC& ItemSurveyC::GetInventoryModel() const { return *m_inventory; }

void ItemSurveyC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  const bool isGnss = dynamic_cast<GBL::SurveyModelC*>(GetSurveyModel());
  const std::vector<int> lines = isGnss ? std::vector<int>{ABL::LINE_POINT_ID, ABL::LINE_ANTENNA_HEIGHT,
                                                           ABL::LINE_POSITIONS_TAKEN, ABL::LINE_QUALITY_3D}
                                        : std::vector<int>{ABL::LINE_POINT_ID, ABL::LINE_REFLECTOR_HEIGHT};
  auto page = std::make_unique<GUI::StandardDialogC>();
  for (const int kind : lines) {
    auto* line = GUIEx::AddHostLine(*page, kind, GetSurveyModel());
    if (QTN_ASSERT(line)) line->SetId(kind);
  }
  AddOwnLines(*page);
  QTN_ASSERT(dialog.AddPage(std::move(page), Text(TT_ATY_SURVEY),
                            GUI::GetAppResourceUrl(ATY_APP_ID, L"TabIcons/survey_$SCALEFACTOR$.png")));
  dialog.SetTitle(Text(isGnss ? T_ATY_GPS_SURVEY : T_ATY_TPS_SURVEY));
}

void ItemSurveyC::RefreshSurveyScreen() {
  if (GetSurveyModel()->GetMeasState() == TBL::SS_Ready)
    SetFunctionKey(GUI::SHFK4, Text(K_ATY_BATCH), this);
  else
    RemoveFunctionKey(GUI::SHFK4);
}

bool ItemSurveyC::CheckStore() {
  const StringC pointId = GetSurveyModel()->GetPointId();
  ODM::DbDatabaseC* job = m_inventory->GetDatabase();
  m_isAgain = job && FindShot(*job, pointId).IsValid();
  return m_inventory->CheckDuplicatePointID(pointId);
}
void ItemSurveyC::OnStored(ABL::MeasResultsC& results) {
  m_lastPoint = results.GetTechPointRef();
  m_lastPointId = m_lastPoint->GetPointId();
  m_joined = ABL::LinesAreasManagerC::Instance()->GetJoinedWithoutCode(m_lastPoint);
  OpenItem(CreateItemController(m_lastPoint));
}
std::unique_ptr<ItemControllerC> ItemSurveyC::CreateItemController(const ODM::DbTechnicalPointRefC& point) {
  return std::make_unique<ItemControllerC>(m_inventory.Get(), IU_AfterStore, point, GetSurveyModel());
}
void ItemSurveyC::OpenItem(std::unique_ptr<ItemControllerC> item) {
  if (QTN_ASSERT(AddController(CTL_Item, std::move(item)))) QTN_ASSERT(SetActiveController(CTL_Item));
}

void ItemSurveyC::OnActiveControllerClosed(int id, int result) {
  SurveyControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_Item) return;
  OnItemClosed(dynamic_cast<ItemControllerC&>(*GetController(id)), result);
  RemoveController(id);
}
bool ItemSurveyC::HasTypedItem(const GUI::ControllerC* survey) {
  const auto* item = survey ? dynamic_cast<const ItemControllerC*>(survey->GetController(CTL_Item)) : nullptr;
  return item && item->IsTyped();
}
void ItemSurveyC::OnItemClosed(const ItemControllerC& item, int result) {
  auto left = std::exchange(m_joined, {});
  if (result == GUI::EC_KEY_QUIT || left.empty() || !item.GetPoint().IsValid()) return;
  const StringC code = ReadItem(item.GetPoint()).code;  // who goes back leaves a point with the code that it has
  if (code.IsEmpty()) return;
  std::erase_if(left, [&](const auto& line) {
    const auto codes = line.IsValid() ? QVB::ReadCodes(line) : std::vector<QVB::CodeT>();
    return codes.empty() || codes.back().name == code || !TakesOwnCodeAlone(*m_inventory->GetDatabase(), line, code);
  });
  const auto shot = FindLastPoint();
  if (left.empty() || !shot.IsValid()) return;
  ABL::LinesAreasManagerC::Instance()->MoveToLinesOfCode(m_inventory->GetSetup().appId, shot, code, left);
}
void ItemSurveyC::AddOwnLines(GUI::StandardDialogC&) {}

void ItemSurveyC::OnSHF4Pressed() {
  const auto base = FindLastPoint();
  if (!base.IsValid()) {
    Warn(8456, M_ATY_WRN_8456);
    return;
  }
  Warn(8449, M_ATY_WRN_8449, base->GetPointId());
  auto item = CreateItemController(base);
  item->SetBatch();
  OpenItem(std::move(item));
}

// Another survey may have measured it anew. Further items lie at the place of their point.
ODM::DbTechnicalPointRefC ItemSurveyC::FindLastPoint() const {
  ODM::DbDatabaseC* job = m_inventory->GetDatabase();
  if (!job || m_lastPoint.IsValid()) return m_lastPoint;
  if (const auto anew = FindShot(*job, m_lastPointId); anew.IsValid()) return anew;
  ODM::DbTechPointCoordinateClassFilterC shots(SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Navigated);
  const ODM::DbTechnicalPointFilterListC filters{&shots};
  const ODM::DbTechnicalPointSortCriterionC newestFirst(true);
  for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select(&filters, &newestFirst)) {
    const int kind = point->GetPosition().GetCoordinateSubClass();
    if (kind == SDI::PositionC::CSC_TPS_HiddenPoint || kind == SDI::PositionC::CSC_GPS_HiddenPoint) continue;
    const auto record = point->GetApplication();
    const bool isOfApp = record.IsValid() && int(record->GetApplType()) == m_inventory->GetSetup().appId;
    const int instrument = ABL::QuerySystemState() ? ODM::DbApplicationC::AK_GPS : ODM::DbApplicationC::AK_TPS;
    return isOfApp && record->GetKind() == instrument ? point : ODM::DbTechnicalPointRefC();
  }
  return {};
}
}
