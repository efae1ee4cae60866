#include "commands/KNM_TypedCommand.h"

namespace KNM {
namespace {
// False: something is missing, and the command was read no further.
bool ReadPoints(TypedCommandS& command, CommandReaderC reader) {
  const ArgumentsT terms = SplitCommand(command.text, command.kind);
  ReferenceLineS line;
  std::vector<uint32_t> ids;
  std::vector<StringC> missing;
  double value = 0;
  bool isWhole = false;
  switch (command.kind) {
    case CK_PointRange:
      isWhole = reader.ReadPoints(terms, ids, missing);
      break;
    case CK_Line:
      isWhole = reader.ReadLine(terms, line);
      break;
    case CK_Arc:
      isWhole = reader.ReadArc(terms, line);
      break;
    case CK_Azimuth:
      isWhole = reader.SumAzimuth(terms, value);
      break;
    case CK_Distance:
      isWhole = reader.SumDistance(terms, value);
      break;
    default:
      isWhole = reader.SumSlope(terms, value);
  }
  command.points = reader.GetNames();
  return isWhole;
}

// Where a single word is the id of a point, and no number.
bool IsIdAt(size_t i, CommandKindT kind, size_t terms) {
  if (kind == CK_Line) return terms > 1 && i == 0;
  if (kind == CK_Arc) return terms == 2 && i == 1;
  return kind == CK_PointRange;
}

class RenamerC {
 public:
  RenamerC(ODM::DbDatabaseC& job, const std::vector<ODM::NamedPointS>& points)
      : m_job(job), m_points(points), m_reader(&job) {
    m_reader.SetKnownPoints(points);
  }

  StringC GetId(const ODM::NamedPointS& point) const {
    const auto now = m_job.Get<ODM::DbTechnicalPointC>(point.uniqueId);
    return now.IsValid() ? now->GetPointId() : point.id;
  }

  // All of a range of points, and "" for a single one.
  StringC ListPoints(const ArgumentS& term) {
    const std::vector<StringC> ends = m_reader.SplitIds(term.text);
    if (ends.size() != 2) return {};
    std::vector<StringC> ids = ListRange(ends[0], ends[1]);
    if (term.op == AO_Subtract) std::ranges::reverse(ids);
    StringC text;
    for (const StringC& id : ids) text += (text.IsEmpty() ? StringC() : StringC(L" ")) + id;
    return text;
  }

  StringC Rename(const StringC& term, bool mayBeId) {
    if (const auto ids = m_reader.SplitIds(term); mayBeId && ids.size() == 1)
      return GetId(ids[0]) == ids[0] ? term : QuoteId(GetId(ids[0]));
    std::vector<CornerS> corners;
    bool isClosed = false;
    if (!m_reader.SplitCorners(term, corners, isClosed) || corners.size() < 2) return term;
    StringC text = QuoteId(GetId(corners[0].id));
    bool isSame = GetId(corners[0].id) == corners[0].id;
    for (size_t i = 1; i < corners.size(); ++i) {
      const std::vector<StringC> all =
          corners[i].isRange ? ListRange(corners[i - 1].id, corners[i].id) : std::vector<StringC>();
      const StringC from = QuoteId(GetId(corners[i - 1].id)), to = QuoteId(GetId(corners[i].id));
      for (const StringC& id : all)
        if (id != from && id != to) text += StringC(L"-") + id;  // an end may be deleted, and stays in the text
      text += StringC(corners[i].isRange && all.empty() ? L".." : L"-") + to;
      isSame = isSame && all.empty() && GetId(corners[i].id) == corners[i].id;
    }
    if (isSame) return term;  // with its quotation marks
    return isClosed ? text + L"." : text;
  }

 private:
  StringC GetId(const StringC& before) const {
    const auto known = std::ranges::find(m_points, before, &ODM::NamedPointS::id);
    return known == m_points.end() ? before : GetId(*known);
  }

  // One by one when any has another id: between the new ones may lie others. Else empty.
  std::vector<StringC> ListRange(const StringC& from, const StringC& to) {
    std::vector<StringC> ids;
    bool isSame = true;
    for (const ODM::NamedPointS* point : m_reader.GetRange(from, to)) {
      ids.push_back(QuoteId(GetId(*point)));
      isSame = isSame && GetId(*point) == point->id;
    }
    return isSame ? std::vector<StringC>() : ids;
  }

  ODM::DbDatabaseC& m_job;
  const std::vector<ODM::NamedPointS>& m_points;
  CommandReaderC m_reader;
};
}

void BindPoints(TypedCommandS& command, ODM::DbDatabaseC* job) { ReadPoints(command, CommandReaderC(job)); }

void FollowPoints(TypedCommandS& command, ODM::DbDatabaseC* job) {
  if (!job) return;
  RenamerC renamer(*job, command.points);
  const auto isSame = [&](const ODM::NamedPointS& point) { return renamer.GetId(point) == point.id; };
  if (!std::ranges::all_of(command.points, isSame)) {
    ArgumentsT terms = SplitCommand(command.text, command.kind);
    for (size_t i = 0; i < terms.size(); ++i) {
      const StringC all = command.kind == CK_PointRange ? renamer.ListPoints(terms[i]) : StringC();
      const bool isId = IsIdAt(i, command.kind, terms.size());
      terms[i] = all.IsEmpty() ? ArgumentS{terms[i].op, renamer.Rename(terms[i].text, isId)} : ArgumentS{AO_None, all};
    }
    command.text = JoinArguments(terms);
    for (ODM::NamedPointS& point : command.points) point.id = renamer.GetId(point);
  }
  CommandReaderC reader(job);
  reader.SetKnownPoints(command.points);  // another one may have such an id
  std::vector<ODM::NamedPointS> known = command.points;
  if (!ReadPoints(command, reader)) command.points = std::move(known);
}
}
