#include "VIZ_Factories.h"
