#pragma once

// Texts of the host that only the measuring layer shows.
enum HostTextT : unsigned {
  T_Overwrite = 7300,          // Overwrite
  T_MeasuringError = 7301,     // Measuring error %d
  T_ToGnss = 7302,             // GNSS
  T_ToTotalStation = 7303,     // Total station
  T_TurnByHand = 7304,         // Turn the telescope to Hz %s, V %s.
  T_NoSetup = 7305,            // The instrument has no station setup. Go on without one?
  T_NotConnected = 7306,       // No total station is connected.
  T_NotLevel = 7307,           // The instrument is not level.
  T_TpsNotActive = 7308,       // The total station is not the active instrument.
  T_NoReceiver = 7309,         // No GNSS receiver is connected.
  T_GnssNotActive = 7310,      // The GNSS receiver is not the active instrument.
  T_Turning = 7311,            // The telescope turns...
  T_Searching = 7312,          // Searching for a prism...
  T_Averaging = 7313,          // Distance averaging
  T_Count = 7314,              // Distances
  T_Mean = 7315,               // Mean
  T_Spread = 7316,             // Spread
  T_Satellites = 7317,         // Satellites
  T_SatellitesUsed = 7318,     // Satellites used
  T_Scanning = 7319,           // Scanning for prisms: %d found
  T_SetupFailed = 7320,        // The station setup could not be stored.
  T_SecondFace = 7321,         // Aim at the same target in the other face, then measure.
  T_AntennaHeight = 7323,      // Antenna height
  T_Aiming = 7324,             // Aiming
  T_Visibility = 7325,         // Visibility
  T_AverageNumber = 7326,      // Distances to average
  T_DistanceMode = 7327,       // Distance mode
  T_HeightDifference = 7328,   // Height difference
  T_HorizontalDistance = 7329, // Horizontal distance
  T_ReflectorConstant = 7331,  // Reflector constant
  T_PositionsTaken = 7332,     // Positions taken
  T_TimeLeft = 7333,           // Time left
  T_PlanQuality = 7334,        // 2D quality
  T_CodeDescription = 7335,    // Code description
  T_ByHand = 7336,             // By hand
  T_Automatic = 7337,          // Automatic
  T_Good = 7338,               // Good
  T_Low = 7339,                // Rain or fog
  T_Standard = 7341,           // Standard
  T_Fast = 7342,               // Fast
  T_Tracking = 7343,           // Tracking
  T_RapidTracking = 7344,      // Fast tracking
  T_AveragingMode = 7345,      // Averaging
  T_SyncTracking = 7346,       // Synchronous tracking
  T_Precise = 7347,            // Precise
  T_SlopeDistance = 7348,      // Slope distance
  T_Connect = 7349,            // Connect
  T_Disconnect = 7350,         // Disconnect
};
