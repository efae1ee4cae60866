#pragma once
#include "brannlib/pages/GUIEx_Menus.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// The job in use for the kind of design that is the reference. Empty: that is none.
ODM::DbDatabaseInfoC GetDesignInUse(const AppModel&);

// Asks what points are compared with, and starts the page that makes it. The former reference stays until the new one
// is whole.
class ReferenceSelectionController : public GUI::ControllerC {
 public:
  explicit ReferenceSelectionController(AppModel&);
  void StayAtAll() { m_staysAtAll = true; }  // next time, too
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  enum DialogT { DLG_MainMenu = 1, DLG_SubMenuPrimitive, DLG_SubMenuDesign };
  struct EntryS {
    int source;
    StringC text;
  };
  GUIEx::RadioButtonMenuDialog* AddMenu(DialogT, unsigned title, unsigned question, unsigned archive,
                                        const std::vector<EntryS>&);
  void OnMenu(int event, int source);
  void Choose(int source);
  bool HasJob(int source) const;  // design data lie in jobs of their own
  void ChooseJob(int source);
  bool TakePoints(PointListS, ReferenceSourceT);  // they become a surface
  bool TakeScans(const std::vector<uint32_t>& ids, ReferenceSourceT);
  ODM::DbDatabaseC* GetJob() const;
  AppModel& m_model;
  int m_waiting = RS_Undefined;  // for its job
  bool m_staysAtAll = false;
  GUIEx::RadioButtonMenuDialog* m_menu = nullptr;  // of all references
  OBS::ObserverC m_onMenu{this, &ReferenceSelectionController::OnMenu};
};
}
