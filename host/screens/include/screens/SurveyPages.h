#pragma once
#include "app/AppConfig.h"
#include "base/Clock.h"
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "map/MapCtrl.h"
#include "measure/MeasResults.h"

// Pages that a survey shows beside its own, and what the user has set for them.

// ---- User pages

namespace ABL {
// Up to three pages for each measuring system, on which the user has put the lines that he wants to see. index: 0 to 2.
// measSys: SystemStateC::MeasSysT.
class DisplayMaskSettingsC {
 public:
  static bool IsDefined(int index, int measSys);
  static StringC GetName(int index, int measSys);
  // Also by a name that it had before. -1: no page has it.
  static int Find(const StringC& name, int measSys);
  // The kinds of ControlFactoryContainerC; 0: the line is empty.
  static std::array<int, 16> GetLines(int index, int measSys);
  // Without a name the page is not defined any more. SystemStateC sends 4000 afterwards.
  static bool Store(int index, int measSys, const StringC& name, const std::array<int, 16>&);
};

// Shows the lines of one user page, bound to the survey.
class DisplayMaskDialogC : public GUI::StandardDialogC {
 public:
  DisplayMaskDialogC(int index, SurveyModelC*, int measSys);
  // Caption and icon of its tab.
  StringC GetMaskName() const;
  StringC GetImageUrl() const;
  // Null when the user has put no point id on the page.
  GUI::ComboLineCtrlC* GetPointIdCtrl() const;

 private:
  StringC m_name;
  GUI::ComboLineCtrlC* m_pointId = nullptr;
};

// A choice of one of them, or none, by name. It stands on that of the settings.
class DisplayMaskCtrlC : public GUI::ComboLineCtrlC {
 public:
  explicit DisplayMaskCtrlC(AppConfigModelC*);
  void Select(const StringC& name);
  bool IsPageChosen();
  // The settings of the chosen page, over what is in front.
  bool Edit();

 private:
  void AddPages();
  void OnSystemEvent(int event, int);
  OBS::ObserverC m_onSystem{this, &DisplayMaskCtrlC::OnSystemEvent};
};

// ---- Coding

// Two digits, typed within two seconds on a survey screen, choose a code. Which digits mean what stands in
// Codes/QuickCodes.txt of the job's device, a line for each: "07 Tree". A code of lines is chosen where no point has
// its name.
class QuickCodeHandlerC {
 public:
  QuickCodeHandlerC(SurveyModelC*, GUI::TabbedDialogC*);
  // Reads the list again: on every activation of the dialog.
  void Activate();
  // There is a list.
  bool IsActive() const;
  // True: the code is set on the survey model. passOn is false when the key must go nowhere else.
  bool HandleKey(int key, bool& passOn);

 private:
  bool IsUserTyping() const;
  Ptr<SurveyModelC> m_model;
  GUI::TabbedDialogC* m_dialog;
  std::map<int, StringC> m_codes;
  int m_firstDigit = -1;
  BSS::ClockTimeT m_typedAt{};
};

// Where the next cross-section begins: on the side where the last one has ended, or always on the same.
enum AutoSurveyFocusMethodT { FM_NotUsed = 0, FM_ZigZag = 1, FM_SameDirection = 2 };  // names of 1 and 2

// Does the user want the coding page in his surveys? Not at first.
struct CodingSettingsC {
  static bool IsOn();
  static void SetOn(bool);
};

// The coding page of a survey: a row of codes for the points of a cross-section. The point that is stored gets the
// current one; a code for lines joins it to the line of that place.
class SkylidDlgHelperC {
 public:
  // Without a page: every question answers false.
  SkylidDlgHelperC();
  SkylidDlgHelperC(SurveyModelC*, GUI::TabbedDialogC*, int tabIndex, const StringC& pauseIcon, const StringC& runIcon);

  // ---- The page. Its id, caption (host text 8752) and icon are the caller's.

  bool IsPageAvailable() const;  // the user wants it
  std::unique_ptr<GUI::BaseDialogC> CreatePage(int measSys, GUI::TabbedDialogC*, GSV::GeospatialViewCtrlC*);
  // Told by the survey when the tab changes: only a page in front codes and stores.
  void SetPageActive(bool);
  bool IsPageActive() const;
  bool IsReady() const;  // the row has codes
  bool IsBusy() const;   // a point is being measured

  // ---- Automatic survey: after each stored point the next code of the row is the current one.

  bool IsAutoSurvey() const;
  bool StartAutoSurvey(AutoSurveyFocusMethodT);
  void StopAutoSurvey();

  // ---- A row under a name, in Codes/ of the job's device

  std::unique_ptr<GUI::ControllerC> CreateSaveTemplate();
  std::unique_ptr<GUI::ControllerC> CreateLoadTemplate();

  // ---- In place of MeasResultsC::Store while the page is active

  // Adds the point to stored, and to toEdit a line that was begun for it. False: nothing is stored.
  bool Store(MeasResultsC&, IdGeneratorC&, std::vector<ODM::DbTechnicalPointRefC>& stored,
             std::vector<ODM::DbFeatureRefC>& toEdit);

 private:
  std::shared_ptr<class CodingRowC> m_row;  // null without a page
};

// A page for the code of a point, the code's attributes and the point's annotations. It lives as a tab of another
// screen, which owns it; this object must not outlive that screen.
class PointCodePageC {
 public:
  // For AddPage, with host text 5800 as its caption.
  std::unique_ptr<GUI::ControllerC> CreatePage(ODM::DbDatabaseC*, SurveyModelC*);
  // Proposes a code. It is stored unless the user chooses another one.
  void SetCode(const StringC&);
  // Shows code, values and annotations of a stored point. Nothing of it counts as a change.
  void Load(const ODM::DbTechnicalPointRefC&);
  // The values that were stored last with the code shown, else its defaults.
  void FillValues(bool lastUsed);
  bool IsChanged() const;
  // Hands what the page holds to the survey model. False: a mandatory attribute is missing, the user knows which.
  bool CheckAndStore();
  // Writes code and annotations to the point, inside the caller's transaction.
  bool Store(const ODM::DbTechnicalPointRefC&);

 private:
  class CodePageControllerC* m_page = nullptr;  // the survey screen owns it, as long as this object lives
};
}
