#include "gtk/pages/GTK_ReferenceController.h"

#include "GTK_Texts.h"
#include "geometry/Mat.h"
#include "gtk/pages/GTK_ElementList.h"
#include "gtk/pages/GTK_Pages.h"
#include "gtk/reference/GTK_Corner.h"
#include "gui/Message.h"
#include "gui/StandardDialog.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"

namespace GTK {
using GUI::ComboLineCtrlC;
using MessageT = GUI::MessageDialogC;

namespace {
enum { CTL_Element = 2, CTL_Profile = 3 };
enum { LIN_Name = 1, LIN_Start = 2, LIN_End = 4 };
enum { PAGE_General = 1, PAGE_Elements = 2 };
enum { MSG_WhatFollows = 8096, MSG_Delete = 8097, MSG_NotChanged = 8131 };
constexpr int MAX_NAME = 16;
}

class GeneralPageC : public GUI::StandardDialogC {
 public:
  explicit GeneralPageC(GtkModelC& model) : m_model(model) {
    SetId(PAGE_General);
    m_name = Add(LIN_Name, GTK_Name, ComboLineCtrlC::IC_String);
    m_name->GetStringInputCtrl()->SetCharsCountMax(MAX_NAME);
    m_start = Add(LIN_Start, GTK_StartChainage, ComboLineCtrlC::IC_Chainage);
    m_length = GUI::AddOutput(*this, ComboLineCtrlC::IC_Distance, Text(GTK_Length));
    m_end = Add(LIN_End, GTK_EndChainage, ComboLineCtrlC::IC_Chainage);
    Group(LIN_Start, LIN_End);
  }
  void RefreshControls() override {
    const GtkReferenceGeometryC* line = m_model.GetReferenceGeometry();
    if (!QTN_ASSERT(line)) return;
    m_name->GetStringInputCtrl()->SetString(line->GetName());
    m_start->GetValueInputCtrl()->SetValue(line->GetStartChainage());
    m_length->GetValueInputCtrl()->SetValue(line->GetLength());
    m_end->GetValueInputCtrl()->SetValue(line->GetStartChainage() + line->GetLength());
  }

 private:
  ComboLineCtrlC* Add(int id, TextTokenT caption, int kind) {
    auto line = std::make_unique<ComboLineCtrlC>(kind);
    line->SetId(id);
    line->SetCaption(Text(caption));
    m_observer.Attach(line->GetSubject());
    return AddCtrl(std::move(line));
  }
  void OnEdited(int event, int id) {
    GtkReferenceGeometryC* line = m_model.GetReferenceGeometry();
    if (event != GUI::CE_EditEnd || !line) return;
    if (id == LIN_Name) TakeName(*line);
    const double start = id == LIN_End ? m_end->GetValueInputCtrl()->GetValue() - line->GetLength()
                                       : m_start->GetValueInputCtrl()->GetValue();
    if (id != LIN_Name && std::isfinite(start)) line->SetStartChainage(start);  // an emptied line gets its value back
    RefreshControls();
  }
  void TakeName(GtkReferenceGeometryC& line) {
    const StringC name = m_name->GetStringInputCtrl()->GetString();
    if (name.IsEmpty() || name == line.GetName()) return;
    const auto other = GtkModelC::GetFeatureRef(name, m_model.GetCurrentDatabase());
    if (other.IsNull() || other == m_model.GetCurrentFeatureRef()) return line.SetName(name);
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, name);
    m_name->SetFocus();
  }
  GtkModelC& m_model;
  ComboLineCtrlC *m_name, *m_start, *m_length, *m_end;
  OBS::ObserverC m_observer{this, &GeneralPageC::OnEdited};
};

class ElementsPageC : public GUI::TableDialogC {
 public:
  explicit ElementsPageC(const GtkReferenceGeometryC* line) {
    SetId(PAGE_Elements);
    m_list = SetTable(std::make_unique<ElementListCtrlC>(line));
  }
  const ElementRowS* GetRow() const { return m_list->GetRows().GetElementRow(); }
  void GoToNextRow() { m_list->GetRows().Advance(); }
  OBS::SubjectC& GetTableSubject() const { return m_list->GetSubject(); }
  void RefreshControls() override {
    m_list->GetRows().Refresh(true);
    m_list->Refresh(false);
  }

 private:
  ElementListCtrlC* m_list;
};

GtkReferenceControllerC::GtkReferenceControllerC(GtkModelC* model, bool profile) : m_isProfile(profile) {
  SetModel(model);
  SetTitle(Text(profile ? GTK_ProfileTitle : GTK_LineTitle));
}
GtkReferenceControllerC::~GtkReferenceControllerC() = default;
GtkModelC* GtkReferenceControllerC::GetGtkModel() const { return dynamic_cast<GtkModelC*>(GetModel()); }
GtkReferenceControllerC& GtkReferenceControllerC::GetOwner() { return m_owner ? *m_owner : *this; }
std::unique_ptr<GUI::ControllerC> GtkReferenceControllerC::CreateElementEditor(Ptr<GMP::SegmentC>&, bool) {
  return nullptr;
}

GtkReference2DC* GtkReferenceControllerC::GetEdited() const {
  GtkReferenceGeometryC* line = GetGtkModel() ? GetGtkModel()->GetReferenceGeometry() : nullptr;
  const auto* withProfile = dynamic_cast<GtkReference3DC*>(line);
  return !m_isProfile  ? dynamic_cast<GtkReference2DC*>(line)
         : withProfile ? withProfile->GetVerticalAlignment()
                       : nullptr;
}

void GtkReferenceControllerC::OnInitController() {
  GUI::TabbedControllerC::OnInitController();
  GtkReference2DC* line = GetEdited();
  if (m_elements || !QTN_ASSERT(line)) return;
  if (m_isProfile) m_before = new GtkReference2DC(*line);
  Ptr<GMP::SegmentC> probe;
  m_canEdit = GetOwner().CreateElementEditor(probe, true) != nullptr;
  GUI::TabbedDialogC* tabs = GetTabbedDialog();
  if (!m_isProfile) tabs->AddPage(std::make_unique<GeneralPageC>(*GetGtkModel()), Text(GTK_General));
  m_elements = tabs->AddPage(std::make_unique<ElementsPageC>(line), Text(GTK_Elements));
  if (m_canEdit) m_rowObserver.Attach(m_elements->GetTableSubject());
  tabs->SetMapCtrl(MakeMap(*GetGtkModel(), ABL::ControlDataC::Instance()->IsUsed()));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  UpdateKeys(0);
}
void GtkReferenceControllerC::UpdateKeys(int page) {
  const bool isElements = GetTabbedDialog()->GetPage(page) == m_elements;
  for (const auto& [key, text] : {std::pair{GUI::FK2, HOST_Add}, {GUI::FK3, HOST_Edit}, {GUI::FK4, HOST_Delete}}) {
    if (isElements && m_canEdit)
      SetFunctionKey(key, HostText(text), this);
    else
      RemoveFunctionKey(key);
  }
  const bool hasProfile = GetGtkModel() && dynamic_cast<GtkReference3DC*>(GetGtkModel()->GetReferenceGeometry());
  if (!m_isProfile) SetFunctionKey(GUI::FK5, Text(GTK_ToProfile), this, hasProfile);
}
void GtkReferenceControllerC::OnTabChange(int newPage, int oldPage) {
  GUI::TabbedControllerC::OnTabChange(newPage, oldPage);
  if (!m_elements) return;
  m_elements->RefreshControls();  // the start chainage may be another one
  UpdateKeys(newPage);
}

void GtkReferenceControllerC::OnF1Pressed() {
  GUI::BaseDialogC* page = GetTabbedDialog()->GetShownPage();
  GUI::BaseCtrlC* wrong = nullptr;
  auto* lines = dynamic_cast<GUI::StandardDialogC*>(page);
  if (lines && lines->ValidateInput(wrong) != GUI::InputValidationC::VR_Ok) return;
  if (m_isProfile || GetGtkModel()->StoreEdited(m_isChanged)) Close(GUI::EC_KEY_CONT);
}
void GtkReferenceControllerC::OnControllerClosed(int result) {
  GtkReference2DC* line = GetEdited();
  if (m_before && line && result != GUI::EC_KEY_CONT) *line = *m_before;
  GUI::TabbedControllerC::OnControllerClosed(result);
}
void GtkReferenceControllerC::OnF5Pressed() {
  if (m_isProfile) return;
  auto profile = std::make_unique<GtkReferenceControllerC>(GetGtkModel(), true);
  profile->m_owner = this;
  if (AddController(CTL_Profile, std::move(profile))) SetActiveController(CTL_Profile);
}

// --- elements

int GtkReferenceControllerC::GetElement() const {
  const ElementRowS* row = m_elements ? m_elements->GetRow() : nullptr;
  return row ? row->element : -1;
}
GtkReferenceControllerC::FitT GtkReferenceControllerC::AskFit(int next) const {
  const GtkReference2DC* line = GetEdited();
  if (next >= line->GetSegmentCount()) return FT_MoveFollowing;  // nothing follows
  const bool canFit = !dynamic_cast<const GMP::TransitionCurveC*>(line->GetSegment(next).Get());
  MessageT question;
  question.SetType(MessageT::MT_Question, MSG_WhatFollows);
  question.SetText(Text(GTK_WhatFollows));
  question.SetFunctionKey(GUI::FK1, HostText(HOST_All), nullptr);
  question.SetFunctionKey(GUI::FK4, HostText(HOST_NextOneOnly), nullptr, canFit);
  question.SetFunctionKey(GUI::FK6, HostText(HOST_Back), nullptr);
  const int answer = question.DoModal();
  return answer == GUI::FK1 ? FT_MoveFollowing : answer == GUI::FK4 ? FT_FitNext : FT_Drop;
}
void GtkReferenceControllerC::TakeChange(HRESULT result) {
  if (result != 0) {
    GUI::ShowMessage(MessageT::MT_Error, MSG_NotChanged, GTK_APP_ID, GTK_NotUsable, MessageT::MBR_Ok, -1);
    return;
  }
  GetOwner().m_isChanged = true;
  m_elements->RefreshControls();
  GtkDataManagerC::Instance()->OnReferenceChanged(GetGtkModel());
}

void GtkReferenceControllerC::EditElement(bool insert) {
  const auto element = GetEdited()->GetSegment(GetElement());
  const bool isStart = m_elements->GetRow() && m_elements->GetRow()->place < 0;
  if (!element && !(insert && isStart)) return GUI::ShowInfo(Text(insert ? GTK_ChooseToInsert : GTK_ChooseToEdit));
  m_isInsert = insert;
  m_element = element ? PtrCast<GMP::SegmentC>(element->Clone()) : nullptr;
  auto editor = GetOwner().CreateElementEditor(m_element, insert);
  if (editor && AddController(CTL_Element, std::move(editor))) SetActiveController(CTL_Element);
}
void GtkReferenceControllerC::OnF2Pressed() { EditElement(true); }
void GtkReferenceControllerC::OnF3Pressed() { EditElement(false); }
void GtkReferenceControllerC::OnF4Pressed() {
  const int element = GetElement();
  if (element < 0) return GUI::ShowInfo(Text(GTK_ChooseToDelete));
  const ElementRowS& row = *m_elements->GetRow();
  if (!GUI::Ask(MSG_Delete, Text(GTK_AskDelete, row.chainage, row.kind))) return;
  const FitT fit = AskFit(element + 1);
  if (fit != FT_Drop) TakeChange(GetEdited()->DeleteSegment(element, fit == FT_MoveFollowing));
}

void GtkReferenceControllerC::OnActiveControllerClosed(int id, int result) {
  GUI::TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Element && result == GUI::EC_KEY_CONT && m_element) {
    GtkReference2DC& line = *GetEdited();
    const int element = GetElement(), next = element + 1;  // a new one behind the start becomes the first
    const auto former = line.GetSegment(element);
    const bool isMoved = m_isInsert ||
                         MAT::GetPlanDistance(*former->GetToPoint(), *m_element->GetToPoint()) >= TOLERANCE ||
                         std::abs(former->GetLength() - m_element->GetLength()) >= TOLERANCE;
    const FitT fit = isMoved ? AskFit(next) : FT_Drop;
    const bool moveFollowing = fit == FT_MoveFollowing;
    if (fit != FT_Drop) {
      const HRESULT result = !m_isInsert                     ? line.UpdateSegment(element, *m_element, moveFollowing)
                             : next < line.GetSegmentCount() ? line.InsertSegment(*m_element, next, moveFollowing)
                                                             : line.AddSegment(*m_element);
      if (m_isInsert && result == 0) m_elements->GoToNextRow();
      TakeChange(result);
    }
  }
  if (id != CTL_Element && id != CTL_Profile) return;
  m_element.Reset();
  RemoveController(id);
}

namespace {
GtkDataManagerC* s_current = nullptr;
}
GtkDataManagerC* GtkDataManagerC::Instance() {
  if (!s_current) static GtkDataManagerC own;
  return s_current;
}
GtkDataManagerC::GtkDataManagerC() : m_former(std::exchange(s_current, this)) {}
GtkDataManagerC::~GtkDataManagerC() {
  if (s_current == this) s_current = m_former;
}
void GtkDataManagerC::OnReferenceChanged(GtkModelC*) {}
}
