#pragma once

namespace CW {
// What a staked point is checked for, as MI_nQualityCheckType of the settings has it. QUAL_Off is never stored there.
enum QualityCheckT { QUAL_Off, QUAL_ChOffHt, QUAL_ChOff, QUAL_PosHt, QUAL_Pos, QUAL_Ht, QUAL_Profile };
}
