#pragma once

namespace SAU {
// For those who look after the app: makes a surface of each file "SA_MeshTests/*.pts" on the card with every meshing
// method, writes it beside them as a drawing, and compares the points with it. Without that folder it does nothing.
void RunMeshTests();
}
