#pragma once
#include "model/JBC_Task.h"

namespace ABL {
class SketchControllerC;
}

namespace JBC {
// Marks on the sheet what ClearPaper takes away, so that nobody writes there.
bool SetSignatureTemplate(ABL::SketchControllerC&);

// Leaves dark ink on a clear background; pixels are 0xAARRGGBB. Of a picture wider than 186 the edge and a field in the
// lower right corner become clear whatever stands there. Red and blue change places.
void ClearPaper(int width, int height, std::vector<uint32_t>& argb);

uint32_t FindNewestImage(ODM::DbDatabaseC&);  // its id; 0: the job has none
// Makes the signature of that kind from the picture that came into the job after the given one. False: there is none,
// or it cannot be kept; a former signature is still there.
bool StoreSignature(ODM::DbDatabaseC&, uint32_t after, Attachment& signature);
}
