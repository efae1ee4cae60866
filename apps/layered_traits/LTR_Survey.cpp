#include "LTR_Survey.h"

#include "LTR_Texts.h"
#include "gui/Menu.h"
#include "inventory/rules/ATY_CodeData.h"
#include "screens/DataManagement.h"

namespace LTR {
namespace {
enum { CTL_Average = 2, CTL_Items = 3, CTL_Tools = 4, CTL_CodeData = 5, CTL_Filter = 6 };
enum { DLG_FirstMask = 4, DLG_Averaging = 6 };  // 1 is the item

ABLEx::SurveySetupT MakeSetup(std::vector<int> tools) {
  ABLEx::SurveySetupT setup{.AppId = LTR_APP_ID, .RecordName = L"Inventory"};
  setup.ToolsId = CTL_Tools;
  setup.AverageId = CTL_Average;
  setup.Tools = std::move(tools);
  setup.CodingPage = false;
  setup.TpsKeys.AllText = HOST_Measure;
  setup.TpsKeys.AveragingDialog = DLG_Averaging;
  return setup;
}

// A quick code is that of the item, too, whose own code replaces that of the sight once the point is in its lines.
class SurveyDialogC : public ABLEx::SurveyTabbedDialog {
 public:
  explicit SurveyDialogC(ATY::ItemPageC* const& item) : SurveyTabbedDialog(LTR_APP_ID), m_item(item) {}
  bool AddToLines(const ODM::DbTechnicalPointRefC& point) override {
    return SurveyTabbedDialog::AddToLines(point) && m_item->StoreTo(point);
  }

 protected:
  void OnQuickCode(const ODM::DbCodeDescriptorRefC& code, int kind) override {
    if (kind == ODM::DbCodeDescriptorC::CK_Point) m_item->ChooseCodeOnce(code->GetName());
    SurveyTabbedDialog::OnQuickCode(code, kind);
  }

 private:
  ATY::ItemPageC* const& m_item;  // is made after the dialog
};
}

SurveyC::SurveyC(ATY::InventoryModelC* model, std::vector<int> tools)
    : SurveyControllerC(MakeSetup(std::move(tools))), m_inventory(model), m_items(*model), m_firstMask(LTR_APP_ID) {}

std::unique_ptr<ABLEx::SurveyTabbedDialog> SurveyC::CreateSurveyDialog() {
  return std::make_unique<SurveyDialogC>(m_item);
}

// The user's first page, the item, the user's other pages. The code stands on the item's page alone.
void SurveyC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  m_firstMask.AddDisplayMask(DLG_FirstMask, 0);
  m_firstMask.HideLine(int(HOST_Code));
  QTN_ASSERT(m_firstMask.AddPagesToDialog(&dialog, GetSurveyModel()));
  m_item = AddPage(std::make_unique<ATY::ItemPageC>(m_inventory.Get(), GetSurveyModel()), Text(TXT_CodePage),
                   GUI::GetAppResourceUrl(LTR_APP_ID, L"TabIcons/LayeredTraitsPage_$SCALEFACTOR$.png"));
  QTN_ASSERT(m_item);
  ABLEx::DisplayMaskPagesBuilder& others = dialog.GetPagesBuilder();
  others.AddDisplayMask(2, 1);
  others.AddDisplayMask(3, 2);
  others.HideLine(int(HOST_Code));
}

void SurveyC::RefreshSurveyScreen() {
  GetSurveyDialog()->SetTitle(m_inventory->GetDatabase()->GetJob()->GetName());
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  SetFunctionKey(GUI::SHFK5, HostText(HOST_Filter), this);
}

// ---- the way of a point

bool SurveyC::CheckStore() {
  const StringC id = GetSurveyModel()->GetPointId();
  if (!m_inventory->CheckDuplicatePointID(id)) return false;
  if (m_item->PrepareStore(id)) return true;
  ShowItemPage();
  return false;
}
void SurveyC::ShowItemPage() {
  for (int page = 0; page < GetTabbedDialog()->GetPageCount(); ++page)
    if (GetPage(page) == m_item) GetTabbedDialog()->SetActivePage(page);
}
void SurveyC::OnStored(ABL::MeasResultsC&) { m_item->TakeNext(); }

// Only the page in front hears of it.
void SurveyC::OnReturned() {
  SurveyControllerC::OnReturned();
  if (GetPage(GetTabbedDialog()->GetActivePage()) != m_item) m_item->OnReturned();
}

// The page itself hears of it only when it was in front before; a point is stored from any page.
void SurveyC::OnControllerClosed(int result) {
  if (m_item) m_item->KeepTyped();
  SurveyControllerC::OnControllerClosed(result);
}

// ---- other screens

void SurveyC::ShowItemList() {
  QTN_ASSERT(Run(CTL_Items, [this] { return std::make_unique<ABLEx::DataMngPointTabbedControllerC>(m_items); }));
}
void SurveyC::OnSHF1Pressed() {
  QTN_ASSERT(Run(CTL_CodeData, [this] { return std::make_unique<ATY::CodeDataControllerC>(m_inventory.Get()); }));
}
void SurveyC::OnSHF5Pressed() {
  QTN_ASSERT(
      Run(CTL_Filter, [this] { return std::make_unique<ABL::DMFilterControllerC>(m_inventory->GetDatabase()); }));
}
void SurveyC::OnActiveControllerClosed(int id, int result) {
  SurveyControllerC::OnActiveControllerClosed(id, result);
  if (id != CTL_Items && id != CTL_CodeData && id != CTL_Filter) return;
  RemoveController(id);
  if (id == CTL_CodeData && result == GUI::EC_KEY_CONT) m_item->TakeOtherFiles();
  m_inventory->StoreApplConfigData();
}

// ---- by instrument

TpsSurveyControllerC::TpsSurveyControllerC(ATY::InventoryModelC* model)
    : TpsSurveyT(model, std::vector{4, 5, 1, 2, 3}) {}
void TpsSurveyControllerC::RefreshSurveyScreen() {
  SurveyC::RefreshSurveyScreen();
  SetFunctionKey(GUI::SHFK3, HostText(HOST_Edit), this);
  if (GetMeasState() == TBL::SS_Tracking)
    RemoveFunctionKey(GUI::SHFK4);
  else
    SetFunctionKey(GUI::SHFK4, HostText(HOST_DistanceInTwoFaces), this);
}
void TpsSurveyControllerC::OnSHF4Pressed() { StartTwoFaceMeas(TURN_ByItself, FIRST_Measure, MEAN_Show); }

GpsSurveyControllerC::GpsSurveyControllerC(ATY::InventoryModelC* model) : GpsSurveyT(model, std::vector{1}) {}
void GpsSurveyControllerC::RefreshSurveyScreen() {
  SurveyC::RefreshSurveyScreen();
  SetFunctionKey(GUI::SHFK4, HostText(HOST_Edit), this);
}
}
