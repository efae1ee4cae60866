#include "inventory/rules/ATY_DataFile.h"

#include "base/HostTexts.h"
#include "brannlib/files/IO_StreamReader.h"
#include "brannlib/files/IO_StreamWriter.h"
#include "inventory/rules/ATY_JobCodes.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
namespace {
constexpr const wchar_t *MARK = L"--", *HEADER = L"--ATY";
constexpr int MAX_VALUE_LENGTH = 48;

bool IsBlockLine(const StringC& line) { return line.Left(2) == StringC(MARK); }

bool HasDigitsOnly(const StringC& number, int points) {
  const std::wstring text = number.str().substr(number.Left(1) == StringC(L"-") ? 1 : 0);
  const auto isDigit = [](wchar_t c) { return c >= L'0' && c <= L'9'; };
  const auto digits = std::count_if(text.begin(), text.end(), isDigit);
  const auto others = std::count(text.begin(), text.end(), L'.');
  return digits > 0 && others <= points && size_t(digits + others) == text.size();
}
bool IsWholeNumber(const StringC& text) { return HasDigitsOnly(text, 0); }
bool IsNumber(const StringC& text) { return HasDigitsOnly(text, 1); }

// One block of a data file against the definitions of its code.
class BlockCheckC {
 public:
  BlockCheckC(DataBlockS& block, const ODM::DbCodeDescriptorRefC& code, const CodeC* rules, const StringC& file,
              const StringC& rulesFile, const StringC& job)
      : m_block(block), m_rules(rules), m_file(file), m_rulesFile(rulesFile), m_job(job) {
    for (const StringC& name : block.attributes) m_columns.push_back(FindAttribute(code, name));
  }

  bool Check() const {
    for (size_t i = 0; i < m_columns.size(); ++i)
      if (m_columns[i].IsNull()) return Warn(8413, M_ATY_WRN_8413, m_file, m_block.attributes[i], m_block.code, m_job);
    return std::ranges::all_of(m_block.items, [this](DataItemS& item) {
      return CheckAll(item, &BlockCheckC::CheckValue) && CheckAll(item, &BlockCheckC::CheckRules);
    });
  }

 private:
  bool CheckAll(DataItemS& item, bool (BlockCheckC::*check)(DataItemS&, size_t) const) const {
    for (size_t i = 0; i < std::min(item.values.size(), m_columns.size()); ++i)
      if (!item.values[i].IsEmpty() && !(this->*check)(item, i)) return false;
    return true;
  }

  bool CheckValue(DataItemS& item, size_t i) const {
    StringC& value = item.values[i];
    if (value.GetLength() > MAX_VALUE_LENGTH) return Warn(8429, M_ATY_WRN_8429, m_file, item.itemId);
    const int type = m_columns[i]->GetValueType();
    if (m_columns[i]->GetStatus() & ODM::DbCodeAttributeDescriptorC::CAS_HasChoiceList)
      return TakeChoice(*m_columns[i], value) ||
             Warn(8430, M_ATY_WRN_8430, m_file, item.itemId, value, m_block.attributes[i], m_block.code, m_job);
    if (type == ODM::DbVariantC::VT_Long && !IsWholeNumber(value))
      return Warn(8431, M_ATY_WRN_8431, m_file, item.itemId, value);
    if (type == ODM::DbVariantC::VT_Real && !IsNumber(value))
      return Warn(8432, M_ATY_WRN_8432, m_file, item.itemId, value);
    return true;
  }

  bool CheckRules(DataItemS& item, size_t i) const {
    const AttributeC* attribute = m_rules ? m_rules->FindAttribute(m_block.attributes[i]) : nullptr;
    if (!attribute) return true;
    for (const auto& filter : attribute->filters) {
      const auto& names = m_block.attributes;
      const auto parent = std::ranges::find(names, filter.parent);
      if (parent == names.end())
        return Warn(8433, M_ATY_WRN_8433, m_file, m_rulesFile, attribute->name, item.itemId, filter.parent);
      const size_t at = size_t(parent - names.begin());
      const bool applies = at < item.values.size() && item.values[at] == filter.parentValue;
      if (applies && !std::ranges::count(filter.values, item.values[i]))
        return Warn(8434, M_ATY_WRN_8434, m_file, m_rulesFile, attribute->name, item.itemId, filter.parent);
    }
    return true;
  }

  DataBlockS& m_block;
  const CodeC* m_rules;
  StringC m_file, m_rulesFile, m_job;
  std::vector<ODM::DbCodeAttributeDescriptorRefC> m_columns;
};

// Without the columns that an export adds: date, time, point id, place, and place along a line. Of two columns of one
// name the first is the attribute.
void KeepAttributes(DataBlockS& block, const ODM::DbCodeDescriptorRefC& code) {
  constexpr std::array added{HOST_Date,     HOST_Time,      HOST_PointId,         HOST_Easting,
                             HOST_Northing, HOST_Longitude, HOST_Latitude,        HOST_Height,
                             HOST_Chainage, HOST_Offset,    HOST_HeightDifference};
  for (size_t i = block.attributes.size(); i-- > 0;) {
    const StringC name = block.attributes[i];
    if (std::ranges::none_of(added, [&](auto title) { return IsSame(HostText(title), name); })) return;
    const auto column = block.attributes.begin() + std::ptrdiff_t(i);
    if (FindAttribute(code, name).IsValid() && std::ranges::find(block.attributes, name) == column) return;
    block.attributes.erase(column);
    for (DataItemS& item : block.items)
      if (i < item.values.size()) item.values.erase(item.values.begin() + std::ptrdiff_t(i));
  }
}

std::vector<StringC> SplitFields(const StringC& line) {
  const std::wstring& text = line.str();
  std::vector<StringC> fields;
  for (size_t at = 0;; ++at) {
    std::wstring field;
    size_t end = text.find(L',', at);
    if (text.compare(at, 1, L"\"") == 0) {
      size_t i = at + 1;
      for (; i < text.size(); ++i) {
        if (text[i] == L'"' && text.compare(i + 1, 1, L"\"") != 0) break;
        if (text[i] == L'"') ++i;
        field += text[i];
      }
      // Quotation marks that don't enclose the field belong to it.
      if (i < text.size() && (i + 1 == text.size() || text[i + 1] == L','))
        end = i + 1 == text.size() ? std::wstring::npos : i + 1;
      else
        field = text.substr(at, end - at);
    } else {
      field = text.substr(at, end - at);
    }
    fields.emplace_back(std::move(field));
    if (end == std::wstring::npos) return fields;
    at = end;
  }
}

StringC JoinFields(const std::vector<StringC>& fields) {
  std::wstring line;
  for (const StringC& field : fields) {
    if (&field != &fields.front()) line += L',';
    if (field.Find(L',') < 0 && field.Left(1) != StringC(L"\"")) {
      line += field.str();
      continue;
    }
    StringC quoted = field;
    quoted.Replace(L"\"", L"\"\"");
    line += L'"' + quoted.str() + L'"';
  }
  return line;
}
}

StringC ToLine(const DataItemS& item) {
  std::vector<StringC> fields = item.values;
  fields.insert(fields.begin(), item.itemId);
  return JoinFields(fields);
}

void WriteLines(const StringC& path, const std::vector<StringC>& lines) {
  const bool isUtf8 =
      std::any_of(lines.begin(), lines.end(), [](const StringC& line) { return StringC(line.ToAscii()) != line; });
  IO::StreamWriterC file(path, isUtf8);
  file.Create();
  for (const StringC& line : lines) file.WriteString(line).WriteNewLine();
  file.Close();
}

std::wstring ToKey(StringC itemId) {
  itemId.MakeLower();
  return itemId.str();
}
bool IsValidItemId(const StringC& itemId) { return !IsBlockLine(itemId) && itemId.FindOneOf(L"\r\n") < 0; }

DataFileC::StatusT DataFileC::Read(const StringC& from) {
  *this = {};
  path = from;
  try {
    IO::StreamReaderC file(path);
    file.Open();
    StringC line;
    if (!file.ReadText(line)) return NoHeader;
    const std::vector<StringC> header = SplitFields(line);
    if (header.size() < 2 || !IsSame(header[0], HEADER)) return NoHeader;
    version = header[1];
    if (version != StringC(DATA_FILE_VERSION)) return OtherVersion;
    if (header.size() > 2) company = header[2];
    for (size_t i = 3; i < header.size(); ++i) comment += (i > 3 ? L"," : L"") + header[i];
    while (file.ReadText(line)) {
      if (line.str().find_first_not_of(L',') == std::wstring::npos) continue;  // an empty row of a table
      std::vector<StringC> fields = SplitFields(IsBlockLine(line) ? line.Mid(2) : line);
      const StringC name = fields.front();
      fields.erase(fields.begin());
      if (IsBlockLine(line)) {
        while (!fields.empty() && fields.back().IsEmpty()) fields.pop_back();
        blocks.push_back({name, std::move(fields), {}});
      } else if (blocks.empty()) {
        return Ok;  // an item without a code: a file that has none
      } else {
        blocks.back().items.push_back({name, std::move(fields)});
      }
    }
  } catch (const IO::IOException&) {
    return CannotOpen;
  }
  BuildIndex();
  return Ok;
}

void DataFileC::Write(const StringC& path) const {
  std::vector<StringC> header{HEADER, DATA_FILE_VERSION, company, comment};
  while (header.back().IsEmpty()) header.pop_back();
  std::vector<StringC> lines{JoinFields(header)};
  for (const DataBlockS& block : blocks) {
    std::vector<StringC> titles = block.attributes;
    titles.insert(titles.begin(), block.code);
    lines.push_back(MARK + JoinFields(titles));
    for (DataItemS item : block.items) {
      item.values.resize(std::max(item.values.size(), block.attributes.size()));
      lines.push_back(ToLine(item));
    }
  }
  WriteLines(path, lines);
}

void DataFileC::BuildIndex() {
  m_index.clear();
  for (size_t b = 0; b < blocks.size(); ++b)
    for (size_t i = 0; i < blocks[b].items.size(); ++i) m_index.try_emplace(ToKey(blocks[b].items[i].itemId), b, i);
}
DataFileC::FoundS DataFileC::Find(const StringC& itemId) const {
  const auto found = m_index.find(ToKey(itemId));
  if (found == m_index.end()) return {};
  const DataBlockS& block = blocks[found->second.first];
  return {&block, &block.items[found->second.second]};
}

void DataFileC::TakeNames(ODM::DbDatabaseC& job) {
  for (DataBlockS& block : blocks) {
    const auto code = FindPointCode(job, block.code);
    if (code.IsValid()) block.code = code->GetName();
    for (StringC& name : block.attributes)
      if (const auto own = FindAttribute(code, name); own.IsValid()) name = own->GetName();
  }
}

bool DataFileC::Check(ODM::DbDatabaseC& job, const CodelistC& rules, const StringC& file, const StringC& rulesFile) {
  if (blocks.empty()) return Warn(8426, M_ATY_WRN_8426, file);
  TakeNames(job);
  const StringC jobName = job.GetJob()->GetName();
  std::set<uint32_t> codes;
  for (DataBlockS& block : blocks) {
    if (block.code.IsEmpty()) return Warn(8423, M_ATY_WRN_8423, file);
    const auto code = FindPointCode(job, block.code);
    if (code.IsNull()) return Warn(8412, M_ATY_WRN_8412, file, block.code, jobName);
    if (!codes.insert(code.GetUniqueId()).second) return Warn(8435, M_ATY_WRN_8435, file, block.code);
    KeepAttributes(block, code);
    if (!BlockCheckC(block, code, rules.FindCode(block.code), file, rulesFile, jobName).Check()) return false;
  }
  return true;
}
}
