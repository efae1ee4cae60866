#include "VIZ_ConvToDB.h"

#include "app/JobHelper.h"
#include "base/Clock.h"
#include "brannlib/files/IO_StreamReader.h"
#include "brannlib/files/IO_TextRecord.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace VIZ {
namespace {
constexpr int FIRST_FIELD = 2, FIELD_COUNT = 6, FIELD_LENGTH = 10;
constexpr int SOURCE = 153, GROUP = 4;  // of imported points

bool ReadLength(const StringC& millimetres, double& metres) {
  double value = 0;
  const std::string text = millimetres.ToUtf8();
  const bool isWhole = millimetres.GetLength() == FIELD_LENGTH - 1;            // a cut number is another one
  const bool isPlain = text.find_first_not_of(" +-.0123456789") == text.npos;  // 1e20 is a slip of the finger
  if (!isWhole || !isPlain || !IO::ToNumber(text, value)) return false;
  metres = value / 1000;
  return true;
}

SDI::PositionC MakePosition(const PointT& point) {
  using PositionT = SDI::PositionC;
  auto position = PositionT::InGrid(point.northing, point.easting);
  position.GetCRS().SetHeightKind(SDI::CrsC::HK_Undefined);
  position.SetCoordinateClass(PositionT::CC_Control);
  position.SetCoordinateSubClass(PositionT::CSC_UserPlan);
  position.SetCoordinateSourcePos(SOURCE);
  position.SetCoordinateSourceHgt(SOURCE);
  position.SetInstrumentGroup(GROUP);
  return position;
}
}

LineKindT ReadPoint(const StringC& line, PointT& point) {
  if (line.Left(FIRST_FIELD) != L"04") return LK_Other;
  std::map<wchar_t, StringC> fields;  // the first one of each letter counts
  for (int i = 0, at = FIRST_FIELD; i < FIELD_COUNT && at < line.GetLength(); ++i, at += FIELD_LENGTH)
    fields.emplace(line.GetAt(at), line.Mid(at + 1, FIELD_LENGTH - 1));
  if (!fields.contains(L'N') || !fields.contains(L'X') || !fields.contains(L'Y')) return LK_Other;
  point.number = fields[L'N'];
  point.number.TrimRight(L" ");
  const bool isUsable =
      !point.number.IsEmpty() && ReadLength(fields[L'X'], point.easting) && ReadLength(fields[L'Y'], point.northing);
  return isUsable ? LK_Point : LK_Damaged;
}

EXP::ResultT ConvToDBC::WriteToDB() {
  m_model.m_written = m_model.m_skipped = m_model.m_damaged = 0;
  ABL::JobHelperC helper;
  ODM::DbDatabaseC* job = helper.Open(ABL::JobHelperC::JUT_MeasJob);
  if (!job) return EXP::RC_NoJob;
  ODM::DbTransactionC transaction(job);
  try {
    transaction.Begin();
    IO::StreamReaderC file(m_model.m_file);
    file.Open();
    GUIEx::ProgressManager progress(m_progress);
    progress.SetMaximum(file.GetSize());
    StringC line;
    for (int number = 1; file.ReadText(line); ++number) {
      TakeLine(line, number, *job);
      if (!progress.SetPosition(file.GetPosition())) return EXP::RC_Cancelled;
    }
    transaction.Commit();
    return EXP::RC_Ok;
  } catch (const IO::IOException&) {
    return EXP::RC_File;
  } catch (const ODM::DbErrorC& error) {
    transaction.HandleError(error);
    m_error = error.GetText();
    return EXP::RC_Database;
  }
}

void ConvToDBC::TakeLine(const StringC& line, int number, ODM::DbDatabaseC& job) {
  PointT point;
  const LineKindT kind = ReadPoint(line, point);
  if (kind == LK_Damaged && m_model.m_damaged++ == 0) m_model.m_firstDamaged = number;
  if (kind != LK_Point) return;
  if (!job.FindPoint(point.number).IsNull()) {
    ++m_model.m_skipped;
    return;
  }
  job.StoreMeasuredPoint(
      {.pointId = point.number, .position = MakePosition(point), .time = BSS::ClockC::Instance().Now()});
  ++m_model.m_written;
}
}
