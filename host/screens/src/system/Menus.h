#pragma once
#include "SCREENS_Texts.h"
#include "app/Jobs.h"
#include "geometry/Cvt.h"
#include "gui/Controller.h"
#include "gui/Menu.h"

namespace ABL::Screens {
// A menu whose entries open screens over it.
class MenuC : public GUI::ControllerC {
 public:
  using MakerT = std::function<std::unique_ptr<GUI::ControllerC>()>;
  struct EntryT {
    StringC Name;
    MakerT Make;          // null instead of a screen: it has done something else
    bool IsLast = false;  // done there, the user is done with the menu, too
  };
  MenuC(const StringC& title, std::vector<EntryT> entries);
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void OnChosen(int event, int entry);
  std::vector<EntryT> m_entries;
  OBS::ObserverC m_chosen{this, &MenuC::OnChosen};
};
std::unique_ptr<GUI::ControllerC> MakeJobsMenu();
std::unique_ptr<GUI::ControllerC> MakeDesignImport();
std::unique_ptr<GUI::ControllerC> MakeCodeImport();
// Null without a job to set it in.
std::unique_ptr<GUI::ControllerC> MakeCoordSystemPage();
// Why a command that needs the measuring job can't run; empty with a job.
StringC NeedsJob();
// Another job is measured in from now on: does the station in force belong to it, too? On No the instrument has none.
// `former` is the coordinate system until now.
void AskForStation(const CVT::CoordSystemDefC& former);
std::unique_ptr<GUI::ControllerC> MakeSettingsMenu();
// Name and lines of one user page. See DisplayMaskSettingsC.
std::unique_ptr<GUI::ControllerC> MakeMaskPage(int index, int measSys);
// Tells whether the job exists already or the device has refused it.
void TellJobNotMade(const StringC& name, unsigned deviceMask);
}
