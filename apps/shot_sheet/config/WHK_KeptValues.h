#pragma once
#include "WHK_Texts.h"
#include "base/Archive.h"

namespace WHK {
// What a step of the survey keeps for its next start, in one order and with one version.
template <class... T>
bool StoreValues(unsigned key, unsigned version, const T&... values) {
  CPI::ConfigSetArchiveC archive(WHK_APP_ID, key);
  archive.SetVersionNumber(version);
  (archive.Write(values), ...);
  return archive.Store();
}

// False: nothing of that version is there, and the values are as before.
template <class... T>
bool LoadValues(unsigned key, unsigned version, T&... values) {
  CPI::ConfigSetArchiveC archive(WHK_APP_ID, key);
  unsigned long stored = 0;
  std::tuple<T...> read(values...);
  if (!archive.Open() || !archive.GetVersionNumber(&stored) || stored != version) return false;
  if (!std::apply([&](T&... value) { return (archive.Read(value) && ...); }, read)) return false;
  std::tie(values...) = read;
  return true;
}
}
