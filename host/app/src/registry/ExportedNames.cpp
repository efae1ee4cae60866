#include "registry/ExportedNames.h"

#include <dlfcn.h>
#include <elf.h>
#include <link.h>

namespace ABL {
namespace {
// The symbol table has no length of its own: the last entry of the GNU hash table tells it.
uint32_t CountSymbols(const uint32_t* hash) {
  const uint32_t buckets = hash[0], first = hash[1], bloomWords = hash[2];
  const uint32_t* bucket = hash + 4 + bloomWords * (sizeof(ElfW(Addr)) / sizeof(uint32_t));
  const uint32_t* chain = bucket + buckets;
  uint32_t last = buckets ? *std::max_element(bucket, bucket + buckets) : 0;
  if (last < first) return first;
  while ((chain[last - first] & 1) == 0) ++last;
  return last + 1;
}
}

std::vector<std::string> GetExportedNames(void* libraryHandle) {
  const link_map* map = nullptr;
  if (dlinfo(libraryHandle, RTLD_DI_LINKMAP, &map) != 0) return {};
  const ElfW(Sym)* symbols = nullptr;
  const char* names = nullptr;
  const uint32_t* hash = nullptr;
  for (const ElfW(Dyn)* entry = map->l_ld; entry->d_tag != DT_NULL; ++entry) {
    const auto address = entry->d_un.d_ptr;
    if (entry->d_tag == DT_SYMTAB) symbols = reinterpret_cast<const ElfW(Sym)*>(address);
    if (entry->d_tag == DT_STRTAB) names = reinterpret_cast<const char*>(address);
    if (entry->d_tag == DT_GNU_HASH) hash = reinterpret_cast<const uint32_t*>(address);
  }
  std::vector<std::string> exported;
  if (!symbols || !names || !hash) return exported;
  const uint32_t count = CountSymbols(hash);
  for (uint32_t i = 0; i < count; ++i) {
    if (symbols[i].st_shndx != SHN_UNDEF) exported.emplace_back(names + symbols[i].st_name);
  }
  return exported;
}
}
