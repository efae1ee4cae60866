#include "shapes/SHP_Container.h"

#include "export/run/EXP_Failure.h"

namespace SHP {
namespace {
// A name that no other layer of this run has, and behind which no file of somebody else stands. Cards ignore case.
std::filesystem::path MakeShpPath(const std::filesystem::path& folder, const StringC& layer,
                                  const EXP::OutputSetC& output, std::set<StringC>& taken) {
  StringC stem = layer;
  stem.ReplaceInvalidFileChars();
  for (unsigned number = 1;; ++number) {
    const StringC name = number == 1 ? stem : StringC::Formatted(L"%s(%u)", stem, number);
    StringC lower = name;
    lower.MakeLower();
    const auto isFree = [&](const wchar_t* extension) { return !output.IsTaken(folder / (name + extension).ToPath()); };
    if (!taken.contains(lower) && isFree(L".shp") && isFree(L".shx") && isFree(L".dbf") && isFree(L".cpg")) {
      taken.insert(lower);
      return folder / (name + L".shp").ToPath();
    }
  }
}
}

StringC ShpContainerC::GetLayerName(const ShpEntityC& entity) const {
  const auto [kind, isOneLayer] = entity.type == ST_PointZ ? std::pair(L"Point", m_naming.isOnePointLayer)
                                  : entity.type == ST_ArcZ ? std::pair(L"Line", m_naming.isOneLineLayer)
                                                           : std::pair(L"Area", m_naming.isOneAreaLayer);
  StringC name;
  if (m_naming.isPrefixUsed && !m_naming.prefix.IsEmpty()) name = m_naming.prefix + L"_";
  name += kind;
  if (isOneLayer)
    name += L's';
  else if (!entity.code.IsEmpty())
    name += StringC(L"_") + entity.code;
  return name;
}

void ShpContainerC::AddEntity(const ShpEntityC& entity) {
  const StringC name = GetLayerName(entity);
  const auto [place, isNew] = m_places.try_emplace(name, m_layers.size());
  if (isNew) m_layers.emplace_back(name, entity.type);
  m_layers[place->second].second.Add(entity);
  ++m_count;
}

uint64_t ShpContainerC::GetSize() const {
  return std::accumulate(m_layers.begin(), m_layers.end(), uint64_t(0),
                         [](uint64_t sum, const auto& layer) { return sum + layer.second.GetSize(); });
}

EXP::ResultT ShpContainerC::WriteAll(const std::filesystem::path& folder, EXP::OutputSetC& output, bool withHeights,
                                     const std::function<EXP::ResultT(size_t done, size_t all)>& step) const {
  constexpr uint64_t BYTES_PER_FLUSH = 16 << 20;
  const uint64_t shapesPerFlush = std::max<uint64_t>(1, m_count * BYTES_PER_FLUSH / std::max<uint64_t>(1, GetSize()));
  std::set<StringC> taken;
  size_t done = 0;
  const auto next = [&] {
    if (done > 0 && done % shapesPerFlush == 0) output.Flush();
    return step(done++, m_count);
  };
  for (const auto& [name, layer] : m_layers) {
    const auto path = output.NewFile(MakeShpPath(folder, name, output, taken));
    const EXP::ResultT result = layer.Write(path, withHeights, next);
    if (result == EXP::RC_File) return EXP::GetFileFailure(StringC::FromPath(folder));
    if (result != EXP::RC_Ok) return result;
  }
  return EXP::RC_Ok;
}
}
