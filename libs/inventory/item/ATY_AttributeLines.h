#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "inventory/model/ATY_Model.h"

namespace ATY {
// One attribute of a code. Its caption is the attribute's name.
class CodeAttributeCombolineC : public GUI::ComboLineCtrlC {
 public:
  CodeAttributeCombolineC(const ODM::DbCodeAttributeDescriptorRefC&, const AttributeC* rules, bool readOnly,
                          bool isLength = false);
  ODM::DbVariantC GetValue() const;  // empty while hidden
  // An empty value empties the line. False, and nothing changed: of another type, out of range, or not offered.
  bool SetValue(const ODM::DbVariantC&);
  bool IsMandatory() const;
  bool IsShown() const;
  bool CanBeTyped() const;  // shown, and no fixed value

 private:
  friend class AttributeLinesC;
  double ToNumber(const ODM::DbVariantC&) const;
  StringC GetChoice() const;                        // also while hidden; "": none
  bool Offer(const std::vector<StringC>& choices);  // true: the chosen value was none of them
  AttributeC m_rules;
  std::vector<StringC> m_choices, m_offered;
  ODM::DbCodeAttributeDescriptorRefC m_definition;  // keeps the last value
  int m_type;
  bool m_isMandatory, m_hasOwnValue, m_isLength;
};

// The attributes of a code on any page, by the rules: lines come and go with the values of others. They stand at the
// end of the page, with the ids FIRST_ID, FIRST_ID + 1 ...
class AttributeLinesC {
 public:
  static constexpr int FIRST_ID = 101;
  AttributeLinesC(GUI::StandardDialogC& page, InventoryModelC&, bool readOnly = false);
  void SetCode(const StringC& code);  // new lines only for another one: what was typed stays
  const StringC& GetCode() const;
  void FollowJob();  // its code may have other attributes now
  // Takes what fits, and names the attributes whose values don't.
  std::vector<StringC> SetValues(const ItemDataS&);
  std::vector<std::pair<StringC, ODM::DbVariantC>> GetValues() const;  // in the order of the job
  enum FillT { Last, Default };
  // A line without such a value becomes empty. keepTyped: only a choice does.
  void Fill(FillT, bool keepTyped = false);
  CodeAttributeCombolineC* Find(const StringC& attribute) const;  // null: none
  CodeAttributeCombolineC* FindFirst() const;                     // shown, and can be changed; null: none
  CodeAttributeCombolineC* FindMissing() const;  // mandatory, without a value, can be typed; null: none
  OBS::SubjectC& GetSubject();                   // (1, 0) new lines, or the user changed one

 private:
  void MakeLines();
  void PutValues(const std::vector<std::pair<StringC, ODM::DbVariantC>>&);
  void Arrange();
  bool Applies(const CodeAttributeCombolineC&, size_t depth = 0) const;
  std::vector<StringC> GetOffered(const CodeAttributeCombolineC&) const;
  void OnLine(int event, int);
  void OnModel(int event, int);

  GUI::StandardDialogC& m_page;
  Ptr<InventoryModelC> m_model;
  bool m_isReadOnly;
  StringC m_code;
  std::vector<CodeAttributeCombolineC*> m_lines;  // owned by the page
  OBS::SubjectC m_subject;
  OBS::ObserverC m_onLine{this, &AttributeLinesC::OnLine}, m_onModel{this, &AttributeLinesC::OnModel};
};
}
