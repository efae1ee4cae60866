#include "EXP_Texts.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace {
const UTLEx::ThisAppC s_thisApp(EXP::EXP_APP_ID, "DXF_DrawingWriter");
}
