#pragma once
#include <filesystem>

#include "geometry/Types.h"
#include "job/Points.h"

namespace JBC {
// Kept in the job of each task.
enum TaskStatusT { TS_New, TS_Open, TS_Started, TS_Staked, TS_Rejected, TS_Sent, TS_Changed };

// What goes back with a task. Further files count up from AK_Further.
enum AttachmentKindT {
  AK_Signature1 = 10,
  AK_Signature2,
  AK_Signature3,
  AK_Signature4,
  AK_Drawing = 14,
  AK_Job = 16,
  AK_Report1 = 17,
  AK_Report2 = 20,
  AK_Report3 = 23,
  AK_Report4 = 26,
  AK_Further = 29
};
inline constexpr std::array REPORT_KINDS{AK_Report1, AK_Report2, AK_Report3, AK_Report4};
constexpr bool IsSignature(int kind) { return kind >= AK_Signature1 && kind <= AK_Signature4; }
constexpr bool IsReport(int kind) {
  return kind == AK_Report1 || kind == AK_Report2 || kind == AK_Report3 || kind == AK_Report4;
}

struct PlanePointS {
  double easting = GMP::NaN(), northing = easting, height = easting;
  bool operator==(const PlanePointS&) const = default;
};

// A corner of the plot.
struct TaskPoint {
  uint32_t m_qvbId = ODM::NULL_ID;   // the design point in the job
  uint32_t stakedId = ODM::NULL_ID;  // what was stored there
  StringC id, designCode, status;
  StringC code;  // that goes back: of the staked point, else the design's
  PlanePointS design, staked;
  bool isMoved = false;  // it was staked out, but the office has moved it since

  bool IsStaked() const { return stakedId != ODM::NULL_ID; }
};

struct Attachment {
  int kind = 0;
  StringC name;
  std::filesystem::path path;  // empty: still to be made
};

// The task whose job is open.
struct ActiveTask {
  StringC Name, InstrumentId = L"0";
  int Status = TS_New, Type = -1;
  uint32_t RecordId = ODM::NULL_ID;
  std::vector<TaskPoint> Points;
  std::vector<Attachment> Attachments;

  void SetAttachment(const Attachment&);  // replaces the one of its kind
  const Attachment* FindAttachment(int kind) const;
  size_t CountStaked() const;
};

// What belongs to a type of tasks.
struct TaskCfg {
  enum OptionT { TO_CreateDxf = 1, TO_CreateArea = 2, TO_AttachRawJob = 3 };  // bit numbers
  int Id = -1;
  StringC Name, DefaultCode;
  std::array<bool, 4> ReqSign = {};    // who must sign, as AK_Signature1 and on
  std::array<StringC, 4> Report = {};  // FormatReportEntry
  std::bitset<4> Options;
};

// ---- Files that go with a task; their names tell what they are

StringC GetAttachmentName(int kind);   // "Owner Signature", without extension; "": any name
StringC GetAttachmentLabel(int kind);  // for the user
int GetAttachmentKind(const StringC& fileName);
StringC GetJobArchiveName(const StringC& taskName);
StringC GetDrawingName(const StringC& taskName);
// Of the job of a task. make: when it is missing.
std::filesystem::path GetAttachmentFolder(ODM::DbDatabaseC&, bool make = false);
bool HasContent(const std::filesystem::path&);  // a file, and not an empty one
}
