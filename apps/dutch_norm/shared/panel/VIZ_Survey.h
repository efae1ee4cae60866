#pragma once
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "brannlib/survey/screen/ABLEx_ToolsMenu.h"
#include "gui/Message.h"
#include "hidden/VIZ_HiddenPt.h"
#include "job/Codes.h"
#include "job/VIZ_QvbCodesHelper.h"
#include "panel/VIZ_SurveyPage.h"

// The survey screen that both sensor modules complete with their instrument and their page.
namespace VIZ {
class SurveyC : public ABLEx::SurveyControllerC {
 public:
  SurveyC(Ptr<BaseSurveyModelC> common, bool isForHiddenPoint, std::vector<int> tools)
      : SurveyControllerC(MakeSetup(isForHiddenPoint ? std::vector<int>() : std::move(tools))),
        m_common(common),
        m_isForHiddenPoint(isForHiddenPoint) {
    SetTextApplId(VIZ_APP_ID);
  }

  void OnActiveDialogClosed(int id, int result) override {
    SurveyControllerC::OnActiveDialogClosed(id, result);
    if (id == DLG_ClassCode && result == GUI::EC_KEY_CONT)
      ChooseClassCode(static_cast<LineClassSelectionDialogC*>(GetDialog(id))->GetSelectedCode());
  }
  void OnActiveControllerClosed(int id, int result) override {
    const auto* tools = id == CTL_Tools ? dynamic_cast<ABLEx::ToolsMenuControllerC*>(GetController(id)) : nullptr;
    const bool isTool = tools && result == GUI::EC_KEY_CONT && tools->GetSelectedId() == TOOL_HiddenPoint;
    SurveyControllerC::OnActiveControllerClosed(id, result);
    if (isTool) FindHiddenPoint();
    if (id == CTL_HiddenPt) RemoveController(id);
  }
  void OnF4Pressed() override {
    if (!GetDialog(DLG_ClassCode)) AddDialog(DLG_ClassCode, std::make_unique<LineClassSelectionDialogC>(GetCommon()));
    QTN_ASSERT(SetActiveDialog(DLG_ClassCode, true));
  }

 protected:
  static constexpr int TOOL_HiddenPoint = 6;  // of the tools menu
  enum { CTL_Average = 3, CTL_Tools = 4, CTL_HiddenPt = 5, DLG_Offset = 5, DLG_Averaging = 6, DLG_ClassCode = 7 };

  BaseSurveyModelC* GetCommon() const { return m_common.p; }
  bool IsForHiddenPoint() const { return m_isForHiddenPoint; }
  virtual std::unique_ptr<BaseSurveyDialogC> CreatePage() = 0;
  void FindHiddenPoint() {
    QTN_ASSERT(Run(CTL_HiddenPt, [this] { return std::make_unique<HiddenPtCtrlC>(GetCommon()); }));
  }

  void RefreshTool(ABLEx::ToolsMenuControllerC& menu, int id) override {
    if (id == TOOL_HiddenPoint) menu.RefreshItem(id, "MeasureHiddenPoint", HostText(HOST_HiddenPoint), nullptr);
  }

  std::unique_ptr<ABLEx::SurveyTabbedDialog> CreateSurveyDialog() override {
    const auto choose = [this](const StringC& code) {
      GetSurveyModel()->SetQuickCode({});  // else the store would write it without its line code
      ChooseClassCode(code);
    };
    return std::make_unique<TabbedDialogC>(choose, m_isForHiddenPoint);
  }
  void AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) override {
    m_page = dialog.AddPage(CreatePage(), Text(TT_VIZ_MEASURE));
  }
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override {
    using enum GSV::ObjectTypeT;
    constexpr uint32_t allButLayers = 0xEFF;
    auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
    const GSV::ObjectTypeSetC selectable{OT_Point,   OT_Line,    OT_Area,    OT_CadPoint,
                                         OT_CadLine, OT_CadArea, OT_CadText, OT_Ifc};
    QTN_ASSERT(ABLEx::SetUpSurveyMap(*map, {.Menu = allButLayers, .Selectable = selectable}));
    return map;
  }
  void RefreshSurveyScreen() override {
    const auto* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
    GetSurveyDialog()->SetTitle(Text(T_VIZ_MEASURE) + L": " + (job ? job->GetJobName() : StringC()));
    SetFunctionKey(GUI::FK4, Text(K_VIZ_CLASSCODE), this);
    m_page->RefreshControls();
  }

  void TellRefusal() {
    if (std::exchange(m_isRefused, false))
      GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(M_VIZ_POINT_REFUSED));
  }
  bool OnStorePrepared(ABL::MeasResultsC& results) override {
    if (m_common->GetLineCode() == LC_Begin) QvbCodesHelperC::EndQuickLines();  // else they would get this corner
    return SurveyControllerC::OnStorePrepared(results);
  }
  // Point, codes and line arrive together, or nothing does.
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC&) override {
    if (!GetSurveyDialog()->AddToLines(point)) return false;  // its class code would keep it out of a hedge
    QvbCodesHelperC codes(GetCommon());
    const StringC& code = m_common->GetClassCode();
    const bool hasCode = !QvbCodesHelperC::GetPointCode(point).IsEmpty();
    const LineCodeT lineCode = m_common->GetLineCode();
    m_isRefused = (!hasCode && !codes.StorePointCode(VIZ_CODEGROUP_NAME, code, lineCode, point)) ||
                  !codes.StoreLine(lineCode, point);
    if (!m_isRefused && !m_isForHiddenPoint) codes.KeepChoice();
    return !m_isRefused;
  }
  void OnStored(ABL::MeasResultsC& results) override {
    m_common->SelectNextLineCode(m_common->GetLineCode());
    TellOtherCode(*m_common, results.GetTechPointRef());
  }

 private:
  // Two digits choose the class code, and measure.
  class TabbedDialogC : public ABLEx::SurveyTabbedDialog {
   public:
    TabbedDialogC(std::function<void(const StringC&)> choose, bool isForHiddenPoint)
        : SurveyTabbedDialog(VIZ_APP_ID), m_choose(std::move(choose)), m_isForHiddenPoint(isForHiddenPoint) {}
    bool AddToLines(const ODM::DbTechnicalPointRefC& point) override {
      return m_isForHiddenPoint || SurveyTabbedDialog::AddToLines(point);  // the hidden one is the corner
    }

   protected:
    void OnQuickCode(const ODM::DbCodeDescriptorRefC& code, int kind) override {
      constexpr int noticeMeasureOrStore = 1;
      if (kind == ODM::DbCodeDescriptorC::CK_Line) return SurveyTabbedDialog::OnQuickCode(code, kind);
      m_choose(code->GetName());
      GetNotifySubject().Notify(noticeMeasureOrStore, 0);
    }

   private:
    std::function<void(const StringC&)> m_choose;
    const bool m_isForHiddenPoint;
  };

  static ABLEx::SurveySetupT MakeSetup(std::vector<int> tools) {
    ABLEx::SurveySetupT setup{.AppId = VIZ_APP_ID, .RecordName = L"VizProtocol", .Version = 1};
    setup.ToolsId = CTL_Tools;
    setup.AverageId = CTL_Average;
    setup.Tools = std::move(tools);
    setup.Masks = setup.CodingPage = false;
    setup.TpsKeys.AveragingDialog = DLG_Averaging;
    return setup;
  }

  void ChooseClassCode(const StringC& code) {
    m_common->ChooseClassCode(code);
    if (!m_isForHiddenPoint) m_common->KeepClassCode();
    m_page->RefreshControls();
  }

  const Ptr<BaseSurveyModelC> m_common;
  const bool m_isForHiddenPoint;
  bool m_isRefused = false;  // the point that is being stored
  BaseSurveyDialogC* m_page = nullptr;
};

// With its instrument.
template <class InstrumentT>
class SurveyT : public InstrumentT {
 public:
  SurveyT(BaseSurveyModelC* common, bool isForHiddenPoint, std::vector<int> tools)
      : InstrumentT(isForHiddenPoint ? MakeOwnModel(*common) : Ptr<BaseSurveyModelC>(common), isForHiddenPoint,
                    std::move(tools)) {
    BaseSurveyModelC* const used = this->GetCommon();
    const Ptr<ModelT> model(dynamic_cast<ModelT*>(IS_GPS ? used->GetGpsSurveyModel() : used->GetTpsSurveyModel()));
    this->SetSurveyModel(model);
    QTN_ASSERT(this->SetModel(model.Get()));
  }
  // The next survey may have another station.
  ~SurveyT() override {
    if constexpr (!IS_GPS) {
      this->GetSurveyModel()->SetMeasData({});
      this->GetSurveyModel()->SetPosition({});
    }
  }
  void OnActiveControllerClosed(int id, int result) override {
    InstrumentT::OnActiveControllerClosed(id, result);
    if (id != SurveyC::CTL_HiddenPt || result != GUI::EC_KEY_CONT) return;
    this->GetIdGenerator()->GenerateNextPointIdAfterStore();
    this->RefreshSurveyScreen();
  }
  bool Store() override {
    if (InstrumentT::Store()) return true;
    this->TellRefusal();
    return false;
  }

 private:
  static constexpr bool IS_GPS = std::is_base_of_v<GBL::MeasurementC, InstrumentT>;
  using ModelT = std::conditional_t<IS_GPS, GBL::SurveyModelC, TBL::SurveyModelC>;

  // For one auxiliary point: id, line code and offset of the user's survey stay as they are.
  static Ptr<BaseSurveyModelC> MakeOwnModel(const BaseSurveyModelC& common) {
    const Ptr<ABL::SurveyModelC> survey(new ModelT), none;
    survey->SetOptions(ABL::SO_OnePoint);
    const Ptr<ConfigModelC> config(common.GetConfigModel());
    const Ptr<BaseSurveyModelC> own(new BaseSurveyModelC(config, IS_GPS ? none : survey, IS_GPS ? survey : none));
    own->ReadCodeFile();
    return own;
  }
};
}
