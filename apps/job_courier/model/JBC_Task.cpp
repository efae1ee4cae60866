#include "model/JBC_Task.h"

#include "JBC_Texts.h"
#include "brannlib/files/IO_Files.h"

namespace JBC {
namespace {
constexpr const wchar_t *FOLDER = L"CourierAttach", *JOB_ARCHIVE = L"_qvb.zip", *DRAWING = L".dxf";

struct KindS {
  int kind;
  const wchar_t* name;
  TextTokenT label;
};
// In the order in which names are looked up: the longer of two that end alike comes first.
constexpr KindS KINDS[] = {{AK_Signature1, L"Contractor Signature", P_JBC_SGN_CONTRACTOR},
                           {AK_Signature2, L"Owner Signature", P_JBC_SGN_OWNER},
                           {AK_Signature3, L"Consultant Signature", P_JBC_SGN_CONSULTANT},
                           {AK_Signature4, L"Laboratory Signature", P_JBC_SGN_LAB},
                           {AK_Report1, L"DemarcationReport", P_JBC_REP_DEMARCATION},
                           {AK_Report2, L"FieldReport", P_JBC_REP_FIELD_QC},
                           {AK_Report3, L"FinalSurveyReport", P_JBC_REP_FINAL_SURVEY_QC},
                           {AK_Report4, L"SurveyReport", P_JBC_REP_SURVEY},
                           {AK_Drawing, L"", P_JBC_CREATE_DXF},
                           {AK_Job, L"", P_JBC_ATTACH_JOB}};

const KindS* Find(int kind) {
  const auto* found = std::ranges::find(KINDS, kind, &KindS::kind);
  return found == std::end(KINDS) ? nullptr : found;
}

bool EndsWith(StringC name, const StringC& end) {
  name.MakeLower();
  return name.Right(end.GetLength()) == end;
}
}

void ActiveTask::SetAttachment(const Attachment& attachment) {
  const auto found = std::ranges::find(Attachments, attachment.kind, &Attachment::kind);
  if (found == Attachments.end())
    Attachments.push_back(attachment);
  else
    *found = attachment;
}

const Attachment* ActiveTask::FindAttachment(int kind) const {
  const auto found = std::ranges::find(Attachments, kind, &Attachment::kind);
  return found == Attachments.end() ? nullptr : &*found;
}

size_t ActiveTask::CountStaked() const { return size_t(std::ranges::count_if(Points, &TaskPoint::IsStaked)); }

StringC GetAttachmentName(int kind) { return Find(kind) ? Find(kind)->name : StringC(); }
StringC GetAttachmentLabel(int kind) { return Find(kind) ? Text(Find(kind)->label) : StringC(); }

int GetAttachmentKind(const StringC& fileName) {
  const StringC name = IO::Path::GetFileName(fileName);
  for (const KindS& kind : KINDS)
    if (*kind.name && name.Find(StringC(kind.name)) >= 0) return kind.kind;
  return EndsWith(name, DRAWING) ? AK_Drawing : EndsWith(name, JOB_ARCHIVE) ? AK_Job : AK_Further;
}

StringC GetJobArchiveName(const StringC& taskName) { return IO::Path::NormalizeFileName(taskName) + JOB_ARCHIVE; }
StringC GetDrawingName(const StringC& taskName) { return IO::Path::NormalizeFileName(taskName) + DRAWING; }

std::filesystem::path GetAttachmentFolder(ODM::DbDatabaseC& job, bool make) {
  const StringC folder = IO::Path::Combine(job.GetPath() + job.GetJob()->GetSubFolder(), FOLDER);
  if (make) QTN_ASSERT(IO::Directory::CreateDirectory(folder));
  return folder.ToPath();
}

bool HasContent(const std::filesystem::path& path) {
  std::error_code error;
  return std::filesystem::is_regular_file(path, error) && std::filesystem::file_size(path, error) > 0 && !error;
}
}
