#include "commands/KNM_TypedCommand.h"

namespace KNM {
namespace {
// False: something is missing, and the command was read no further.
bool ReadPoints(TypedCommandS& command, CommandReaderC reader) {
  const ArgumentsT terms = reader.Split(command.text, command.kind);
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
  RenamerC(ODM::DbDatabaseC& job, const std::vector<ODM::NamedPointS>& points) : m_reader(&job) {
    m_reader.SetKnownPoints(points);
    for (const ODM::NamedPointS& point : points) {
      const auto now = job.Get<ODM::DbTechnicalPointC>(point.uniqueId);
      m_ids.emplace(point.id, now.IsValid() ? now->GetPointId() : point.id);
    }
  }

  bool HasNewIds() const {
    return std::ranges::any_of(m_ids, [](const auto& id) { return id.first != id.second; });
  }
  StringC GetId(const StringC& before) const {
    const auto known = m_ids.find(before);
    return known == m_ids.end() ? before : known->second;
  }

  StringC Rename(const TypedCommandS& command) {
    const ArgumentsT terms = m_reader.Split(command.text, command.kind);
    ArgumentsT renamed;
    for (size_t i = 0; i < terms.size(); ++i) {
      const auto& [op, text] = terms[i];
      const std::vector<StringC> ids = m_reader.SplitIds(text);
      std::vector<StringC> range;
      if (command.kind == CK_PointRange && ids.size() == 2) range = ListRange(ids[0], ids[1]);
      if (op == AO_Subtract) std::ranges::reverse(range);
      for (const StringC& id : range) renamed.push_back({AO_None, QuoteId(id)});
      if (!range.empty()) continue;
      if (ids.size() != 1 || !IsIdAt(i, command.kind, terms.size()))
        renamed.push_back({op, RenameCorners(text)});
      else
        renamed.push_back({op, GetId(ids[0]) == ids[0] ? text : QuoteId(GetId(ids[0]))});
    }
    return JoinArguments(renamed);
  }

 private:
  StringC RenameCorners(const StringC& word) {
    std::vector<CornerS> corners, renamed;
    bool isClosed = false;
    if (!m_reader.SplitCorners(word, corners, isClosed) || corners.size() < 2) return word;
    for (size_t i = 0; i < corners.size(); ++i) {
      const StringC id = GetId(corners[i].id);
      std::vector<StringC> range;
      if (corners[i].isRange) range = ListRange(corners[i - 1].id, corners[i].id);
      for (const StringC& one : range)
        if (one != GetId(corners[i - 1].id) && one != id) renamed.push_back({one});
      renamed.push_back({id, corners[i].isRange && range.empty()});
    }
    return renamed == corners ? word : JoinCorners(renamed, isClosed);  // with its quotation marks
  }

  // One by one when any has another id: between the new ones may lie others. Else empty.
  std::vector<StringC> ListRange(const StringC& from, const StringC& to) {
    std::vector<StringC> ids;
    bool isSame = true;
    for (const ODM::NamedPointS* point : m_reader.GetRange(from, to)) {
      ids.push_back(GetId(point->id));
      isSame = isSame && ids.back() == point->id;
    }
    return isSame ? std::vector<StringC>() : ids;
  }

  CommandReaderC m_reader;
  std::map<StringC, StringC> m_ids;  // of the points, before and now
};
}

void BindPoints(TypedCommandS& command, ODM::DbDatabaseC* job) { ReadPoints(command, CommandReaderC(job)); }

void FollowPoints(TypedCommandS& command, ODM::DbDatabaseC* job) {
  if (!job) return;
  if (RenamerC renamer(*job, command.points); renamer.HasNewIds()) {
    command.text = renamer.Rename(command);
    for (ODM::NamedPointS& point : command.points) point.id = renamer.GetId(point.id);
  }
  CommandReaderC reader(job);
  reader.SetKnownPoints(command.points);  // another one may have such an id
  std::vector<ODM::NamedPointS> known = command.points;
  if (!ReadPoints(command, reader)) command.points = std::move(known);
}
}
