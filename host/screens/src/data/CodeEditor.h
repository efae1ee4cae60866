#pragma once
#include "Lines.h"
#include "job/Codes.h"
#include "job/Values.h"

namespace ABL {
// The code line of a dialog with a line for each attribute of the code that is chosen.
class CodeEditorC {
 public:
  // kindMask: 8 point codes, 16 those of lines and areas. Attribute lines have the ids behind that of the code line.
  CodeEditorC(GUI::StandardDialogC&, ODM::DbDatabaseC*, unsigned kindMask, int codeLineId);
  void SetAnchor(GUI::CtrlC* next) { m_anchor = next; }  // attribute lines stand before it, else at the end
  void Show(const StringC& code, const std::vector<QVB::AttributeT>& values = {});  // nothing of it counts as a change
  // Counts as a change: it is to be stored when the user leaves it. The code may have been made since.
  void Propose(const StringC& code);
  ODM::DbCodeDescriptorRefC GetCode() const;       // null: none chosen
  std::vector<QVB::AttributeT> GetValues() const;  // in the order of the code's definitions
  void FillValues(bool lastUsed);                  // those of KeepValues, else the defaults
  void KeepValues();                               // with the code; throws ODM::DbErrorC
  bool IsChanged() const;                          // or a mandatory value is missing

 private:
  struct AttributeLineT {
    Screens::LineT* Line;
    ODM::DbCodeAttributeDescriptorRefC Definition;
    ODM::DbVariantC Value;  // stays until the user changes the line, even one that the line cannot show
  };
  void ListCodes();
  void OnCodeChosen(int event, int ctrlId);
  void RebuildAttributes(const std::vector<QVB::AttributeT>& values);
  void AddAttribute(const ODM::DbCodeAttributeDescriptorRefC&, const ODM::DbVariantC& value);

  GUI::StandardDialogC& m_dialog;
  Ptr<ODM::DbDatabaseC> m_job;
  unsigned m_kindMask;
  int m_firstId;
  GUI::CtrlC* m_anchor = nullptr;
  Screens::LineT* m_code;
  std::vector<AttributeLineT> m_attributes;
  bool m_isChanged = false;
  OBS::ObserverC m_codeObserver{this, &CodeEditorC::OnCodeChosen};
};
}
