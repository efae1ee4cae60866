#pragma once
#include "base/HostTexts.h"
#include "base/Std.h"
#include "gui/TabbedDialog.h"
#include "screens/SurveyPages.h"

namespace ABLEx {
// The dialog of a survey screen: the user's pages, a map beside them, and the coding page.
class SurveyTabbedDialog : public GUI::TabbedDialogC {
 public:
  explicit SurveyTabbedDialog(int appId = 0);  // whose tab pictures
  ~SurveyTabbedDialog() override;
  bool SetSurveyModel(ABL::SurveyModelC*);  // of either instrument; may be called again
  // The app's own pages come first.
  GSV::GeospatialViewCtrlC* AddSurveyPages(std::unique_ptr<GSV::GeospatialViewCtrlC> map = nullptr);
  class DisplayMaskPagesBuilder& GetPagesBuilder();  // to choose pages before AddSurveyPages
  ABL::SkylidDlgHelperC* GetSkylidHelper() const;
  OBS::SubjectC& GetNotifySubject();  // (0, 0) a quick code was taken; (1, 0) measure or store the point now
  bool OnKeyPress(GUI::Key) override;
  void OnDialogActivated() override;
  void OnDialogClosed(int result) override;
  void OnTabChange(int newTab, int oldTab) override;
  void OnSHF2Pressed() override;  // on the map its next view; on other pages the key changes the instrument
  void KeepBegun();  // lines and areas: of the app from now on. Before the write of a point, which may fail
  // Inside that write: it joins the lines and areas that the app has begun, by the code of its sight.
  virtual bool AddToLines(const ODM::DbTechnicalPointRefC&);

 protected:
  virtual void OnQuickCode(const ODM::DbCodeDescriptorRefC&, int kind);  // base: takes it, then measures or stores

 private:
  friend class SurveyControllerC;
  GSV::GeospatialViewCtrlC* AddPages(std::unique_ptr<GSV::GeospatialViewCtrlC> map, bool masks, bool codingPage);
  Ptr<ABL::SurveyModelC> m_model;
  std::unique_ptr<DisplayMaskPagesBuilder> m_pagesBuilder;
  std::unique_ptr<ABL::QuickCodeHandlerC> m_quickCodes;
  OBS::SubjectC m_notifySubject;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  OBS::ObserverC m_onMapShown{[this](int, int) { SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this); }},
      m_onMapHidden{[this](int, int) { RemoveFunctionKey(GUI::SHFK2); }};
  const int m_appId;                                   // whose lines and areas its points join
  const std::vector<ODM::DbFeatureRefC> m_openBefore;  // lines and areas of others
};

// Puts the user's survey pages (display masks) and the coding page into any tabbed dialog.
class DisplayMaskPagesBuilder {
 public:
  explicit DisplayMaskPagesBuilder(int appId = 0);
  // The next of the three masks, or the one named, gets this dialog id. False for a fourth.
  bool AddDisplayMask(int dialogId, int mask = -1);
  void EnableTagstreamPage(int dialogId = 7);  // only while the user's switch for the coding page is on
  // On every page, also when it is built again. The line is named by its caption, HOST_Code or HOST_PointId.
  void HideLine(int captionText);
  void LockLine(int captionText, bool);
  bool AddPagesToDialog(GUI::TabbedDialogC*, GUI::ModelC* surveyModel);  // once; the pages are appended
  bool RemovePages();
  bool InsertTagstreamPage();
  bool RemoveTagstreamPage();  // also clears the current code
  int GetMaskDialogId(int index) const;
  GUI::TabbedDialogC* GetTabbedDialog() const;
  ABL::SkylidDlgHelperC* GetSkylidHelper() const;

 private:
  friend class SurveyTabbedDialog;

  struct MaskT {
    int DialogId, Mask;
  };

  int GetMeasSys() const;
  int FindPage(int dialogId) const;

  bool IsCodingPage(const GUI::BaseDialogC& page) const { return page.GetId() == m_codingId; }

  bool InsertMask(const MaskT&, int position);
  bool InsertCodingPage();
  void OnSystemEvent(int event, int);
  void RefreshMasks();
  void ApplyLineRules(GUI::WidgetC* first) const;
  int m_appId, m_firstPosition = 0, m_codingId = -1;
  std::vector<MaskT> m_masks;
  std::set<int> m_hiddenLines;
  std::map<int, bool> m_lockedLines;
  GUI::TabbedDialogC* m_tabs = nullptr;
  Ptr<ABL::SurveyModelC> m_model;
  std::unique_ptr<ABL::SkylidDlgHelperC> m_coding;
  OBS::ObserverC m_systemEvents{this, &DisplayMaskPagesBuilder::OnSystemEvent};
};
}
