#include "app/AppSystemInfo.h"
#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "gtk/model/GTK_FeatureAccessor.h"
#include "gtk/pages/GTK_ReferenceComboLine.h"
#include "job/Filters.h"

namespace GTK {
using ODM::DbDatabaseC, ODM::DbFeatureC, ODM::DbFeatureRefC;

namespace {
constexpr int JobChanged = 1;

ODM::FeatureNoteS GetNote(const GtkReferenceRowDataC& row) {
  ODM::FeatureNoteS note;
  if (row.ofJob) note = *row.ofJob, note.id = row.feature.GetUniqueId();
  note.name = row.name;
  return note;
}
}

GtkReferencesListIteratorC::GtkReferencesListIteratorC(GtkModelC* model)
    : m_jobObserver(this, &GtkReferencesListIteratorC::OnJobChanged), m_model(model) {
  if (QTN_ASSERT(model)) model->m_list = this;
}
GtkReferencesListIteratorC::~GtkReferencesListIteratorC() {
  if (m_model && m_model->m_list == this) m_model->m_list = nullptr;
}

void GtkReferencesListIteratorC::OnJobChanged(int event, int) { m_isStale |= event == JobChanged; }
void GtkReferencesListIteratorC::Watch() {
  if (DbDatabaseC* job = m_model->GetDatabase()) m_jobObserver.Attach(job->GetSubject());
}
int GtkReferencesListIteratorC::GetItemCount() const {
  if (m_isStale)
    const_cast<GtkReferencesListIteratorC*>(this)->Refresh(true);  // everybody asks for it before using the rows
  return RowDataListIteratorC::GetItemCount();
}
void GtkReferencesListIteratorC::Refresh(bool reload) {
  if (!m_model || (!reload && !m_isStale)) return;
  const bool isSameJob = std::exchange(m_isStale, false);
  m_jobObserver.Detach();
  Watch();
  const bool hadRow = GetRowData();
  const StringC former = GetUniqueStr();
  RowDataListIteratorC::Refresh(true);
  if (isSameJob && hadRow && !SearchUnique(former)) SelectNone(!m_model->IsReferenceNoneOption());
}

void GtkReferencesListIteratorC::AddNone() {
  auto none = std::make_shared<GtkReferenceRowDataC>();
  none->name = HostText(HOST_None);
  m_vecRowData.insert(m_vecRowData.begin(), std::move(none));
}

bool GtkReferencesListIteratorC::AddLine(DbDatabaseC* job, const DbFeatureRefC& feature, const StringC& jobName) {
  const int kind = feature->GetFeatureKind();
  const bool isLine = kind == DbFeatureC::FK_Line || kind == DbFeatureC::FK_Line3D;
  const bool is3D = kind == DbFeatureC::FK_Line3D || kind == DbFeatureC::FK_Area3D;
  bool isArea = kind == DbFeatureC::FK_Area || kind == DbFeatureC::FK_Area3D;
  if ((!isLine && !isArea) || (is3D && m_model->Is2DOnly())) return false;
  GtkFeatureAccessorC record;
  if (kind == DbFeatureC::FK_Line3D) isArea = record.Attach(feature, false) && record.IsArea3D();
  if (isArea && m_model->IsPolylinesOnly()) return false;
  auto row = std::make_shared<GtkReferenceRowDataC>();
  row->name = feature->GetName();
  row->jobName = jobName;
  row->feature = feature;
  const auto* last = m_vecRowData.empty() ? nullptr : static_cast<GtkReferenceRowDataC*>(m_vecRowData.back().get());
  row->ofJob = last && last->database == job ? last->ofJob : std::make_shared<ODM::FeatureNoteS>(feature);
  row->database = job;
  row->isArea = isArea;
  m_vecRowData.push_back(std::move(row));
  return true;
}

void GtkReferencesListIteratorC::AddLines(const StringC& jobName) {
  if (DbDatabaseC* job = m_model->GetDatabase()) try {
      ODM::DbFeatureKindFilterC linesAndAreas(ODM::DbFeatureC::LINES | ODM::DbFeatureC::AREAS);
      ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
      const ODM::FilterListC<DbFeatureC> filter{&linesAndAreas, &present};
      for (const auto& feature : ODM::DbFeatureExtentC(*job).Select(&filter))
        if (feature.IsValid()) AddLine(job, feature, jobName);
    } catch (const ODM::DbErrorC& error) {
      ABL::TransactionManagerC(job).HandleError(error);
    }
}
void GtkReferencesListIteratorC::Fill() {
  AddLines();
  Sort();
  if (m_model->IsReferenceNoneOption()) AddNone();
}

StringC GtkReferencesListIteratorC::GetRowStr(const RowDataC& row) const {
  const auto& line = static_cast<const GtkReferenceRowDataC&>(row);
  return line.text.IsEmpty() ? line.name : line.text;
}
StringC GtkReferencesListIteratorC::GetRowUniqueStr(const RowDataC& row) const {
  return GetNote(static_cast<const GtkReferenceRowDataC&>(row)).ToText();
}
bool GtkReferencesListIteratorC::SearchUnique(const StringC& text, bool) {
  const ODM::FeatureNoteS wanted(text);
  constexpr int itself = 3;
  int best = 0;
  for (size_t i = 0, n = size_t(GetItemCount()); i < n && best < itself; ++i)
    if (const int likeness = wanted.Compare(GetNote(*static_cast<const GtkReferenceRowDataC*>(GetRowData(i))));
        likeness > best)
      best = likeness, SetSelectedId(i);
  return best > 0;
}
bool GtkReferencesListIteratorC::Search(DbDatabaseC* job, uint32_t featureId) {
  for (size_t i = 0, n = size_t(GetItemCount()); i < n; ++i) {
    const auto* row = static_cast<const GtkReferenceRowDataC*>(GetRowData(i));
    if (!row->feature.IsNull() && row->database == job && row->feature.GetUniqueId() == featureId)
      return SetSelectedId(i);
  }
  return false;
}
GtkReferenceRowDataC* GtkReferencesListIteratorC::GetReferenceRowData() const {
  return GetItemCount() > 0 && !IsNoneSelected() ? static_cast<GtkReferenceRowDataC*>(GetRowData()) : nullptr;
}

void ControlDataListIteratorAdapterC::Watch() {
  GtkReferencesListIteratorC::Watch();
  for (DbDatabaseC* job : ABL::ControlDataC::Instance()->GetJobs()) m_jobObserver.Attach(job->GetSubject());
}
void ControlDataListIteratorAdapterC::Fill() {
  const DbDatabaseC* own = GetModel()->GetDatabase();
  if (own) AddLines(own->GetInfo().GetJobName());
  for (const auto& line : ABL::ControlDataC::Instance()->QueryLines()) {
    if (!line.Database || line.Database == own) continue;
    try {
      const auto feature = line.Database->Get<DbFeatureC>(line.FeatureId);
      if (feature.IsValid()) AddLine(line.Database, feature, line.Database->GetInfo().GetJobName());
    } catch (const ODM::DbErrorC& error) {  // that line is left out, the rest follows
      ABL::TransactionManagerC(line.Database).HandleError(error, false);
    }
  }
  std::map<StringC, std::vector<GtkReferenceRowDataC*>> named;
  for (const auto& data : m_vecRowData) {
    auto* row = static_cast<GtkReferenceRowDataC*>(data.get());
    named[row->name].push_back(row);
  }
  for (const auto& [name, rows] : named)
    for (GtkReferenceRowDataC* row : rows)
      if (rows.size() > 1) row->text = name + L" (" + row->jobName + L")";
  Sort();
  if (GetModel()->IsReferenceNoneOption()) AddNone();
}
}
