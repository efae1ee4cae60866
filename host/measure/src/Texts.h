#pragma once
#include "MEASURE_Texts.h"

using namespace MEASURE;

// Words of this layer, or of the host's common ones: tables of lines hold both.
template <class... A>
StringC Text(unsigned token, const A&... args) {
  return CatalogueText(MEASURE_APP_ID, token, args...);
}
