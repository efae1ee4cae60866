#pragma once
#include "base/Std.h"
#include "base/Clock.h"
#include "gui/StandardDialog.h"
#include "measure/MeasResults.h"
#include "app/AppConfig.h"
#include "map/MapCtrl.h"
#include "gui/ComboLine.h"

namespace ABL {
class DisplayMaskSettingsC {                                   // up to three user pages for each measuring system
 public: static bool IsDefined(int index, int measSys);  static StringC GetName(int index, int measSys);  static int Find(const StringC& name, int measSys);
  static std::array<int,16> GetLines(int index, int measSys);  static bool Store(int index, int measSys, const StringC& name, const std::array<int,16>&); }; // SystemStateC sends 4000
class DisplayMaskDialogC : public GUI::StandardDialogC {       // a page that shows the lines of one mask
 public:
  DisplayMaskDialogC(int index, SurveyModelC*, int measSys);
  StringC GetMaskName() const;  StringC GetImageUrl() const;   // caption and icon for AddPage
  GUI::ComboLineCtrlC* GetPointIdCtrl() const;
 private: StringC m_name;  GUI::ComboLineCtrlC* m_pointId = nullptr;
};
class DisplayMaskCtrlC : public GUI::ComboLineCtrlC { public: explicit DisplayMaskCtrlC(AppConfigModelC*); };  // choice of a mask by name; starts with the model's
}

namespace ABL {
class QuickCodeHandlerC {                      // on a survey screen: two typed digits choose a code
 public: QuickCodeHandlerC(SurveyModelC*, GUI::TabbedDialogC*);
  void Activate();  bool IsActive() const;     // Activate on every activation of the dialog: it rereads the list
  bool HandleKey(int key, bool& passOn);       // true: a complete quick code was typed and set on the survey model; passOn=false: key taken
 private: bool IsUserTyping() const;
  Ptr<SurveyModelC> m_model;  GUI::TabbedDialogC* m_dialog;  std::map<int, StringC> m_codes;  int m_firstDigit = -1;  BSS::ClockTimeT m_typedAt{}; };
}

namespace ABL {
enum AutoSurveyFocusMethodT { FM_NotUsed = 0, FM_ZigZag = 1, FM_SameDirection = 2 };       // names of 1 and 2
struct CodingSettingsC { static bool IsOn();  static void SetOn(bool); };                  // the user's switch for the coding page; off at start
class SkylidDlgHelperC {                       // the coding page of a survey: a row of codes for a cross-section, and automatic survey along it
 public:
  SkylidDlgHelperC();                          // without a page: every question answers false
  SkylidDlgHelperC(SurveyModelC*, GUI::TabbedDialogC*, int tabIndex, const StringC& pauseIcon, const StringC& runIcon);
  bool IsPageAvailable() const;                // the switch is on
  std::unique_ptr<GUI::BaseDialogC> CreatePage(int measSys, GUI::TabbedDialogC*, GSV::GeospatialViewCtrlC*);   // id, caption (host text 8752) and icon are the caller's
  void SetPageActive(bool);  bool IsPageActive() const;      // told by the survey at each tab change. Only an active page codes and stores
  bool IsReady() const;                        // the row has codes
  bool IsBusy() const;                         // a point is being measured or stored
  bool IsAutoSurvey() const;  bool StartAutoSurvey(AutoSurveyFocusMethodT);  void StopAutoSurvey();
  std::unique_ptr<GUI::ControllerC> CreateSaveTemplate(), CreateLoadTemplate();            // a row under a name, in `Codes/` of the job's device
  bool Store(MeasResultsC&, IdGeneratorC&, std::vector<ODM::DbTechnicalPointRefC>& stored, std::vector<ODM::DbFeatureRefC>& toEdit);
 private: std::shared_ptr<class CodingRowC> m_row;   // null without a page
};
}

namespace ABL {
class PointCodePageC {                         // code page of a result screen (ObscuredTarget): code, its attributes, annotations
 public:
  std::unique_ptr<GUI::ControllerC> CreatePage(ODM::DbDatabaseC*, SurveyModelC*);   // for AddPage, caption text 5800
  void SetCode(const StringC&);                // proposed at the next activation
  bool IsChanged() const;  bool CheckAndStore();         // mandatory attributes filled; then the page's values are taken over
  bool Store(const ODM::DbTechnicalPointRefC&);          // writes the code; inside the caller's transaction
 private:
  class CodePageControllerC* m_page = nullptr;           // the survey screen owns it, as long as this object lives
};
}
