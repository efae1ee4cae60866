#pragma once
#include "base/Std.h"
#include "gtk/model/GTK_Model.h"
#include "gui/TabbedController.h"

namespace GTK {
// The editor of a reference line, or of its profile. F1 stores into the job of the selected row.
class GtkReferenceControllerC : public GUI::TabbedControllerC {
 public:
  GtkReferenceControllerC(GtkModelC*, bool profile);
  ~GtkReferenceControllerC() override;
  void OnInitController() override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 protected:
  // The app's page for one element. It closes with EC_KEY_CONT when the element is to be taken. To insert one it gets
  // the element ahead, null at the start of the line, and leaves the new one. Base: null, elements are not edited.
  virtual std::unique_ptr<GUI::ControllerC> CreateElementEditor(Ptr<GMP::SegmentC>& element, bool insert);

 private:
  GtkReference2DC* GetEdited() const;
  GtkModelC* GetGtkModel() const;
  GtkReferenceControllerC& GetOwner();
  int GetElement() const;  // of the current row; -1 on the first and the last one

  enum FitT { FT_Drop, FT_MoveFollowing, FT_FitNext };

  FitT AskFit(int nextElement) const;
  void TakeChange(HRESULT);
  void EditElement(bool insert);
  void UpdateKeys(int page);
  bool m_isProfile, m_canEdit = false, m_isInsert = false;
  GtkReferenceControllerC* m_owner = nullptr;  // of a profile: the editor of its line
  class ElementsPageC* m_elements = nullptr;
  Ptr<GMP::SegmentC> m_element;
  Ptr<GtkReference2DC> m_before;
  bool m_isChanged = false;
  OBS::ObserverC m_rowObserver{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF3Pressed();
  }};
};

// Hears of each change of a reference. An app may derive: its object counts while it lives.
class GtkDataManagerC {
 public:
  static GtkDataManagerC* Instance();
  GtkDataManagerC();
  virtual ~GtkDataManagerC();
  virtual void OnReferenceChanged(GtkModelC*);

 private:
  GtkDataManagerC* m_former;
};
}
