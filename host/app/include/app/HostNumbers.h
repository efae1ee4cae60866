#pragma once

// What the host offers by number, beside the apps, which are found under their ids. Registry.h has the calls.
namespace ABL {
// For CommandFactoryContainerC::ExecuteCommand. Every command ends with the closed notice of GUI::AppMgntC, also one
// without a screen: (application id, number). The application has the number as its id where no other one is given.
enum HostCommandT {
  // ---- The total station
  CMD_FINE_AIM = 1,  // turns to the target and centres on the reflector once
  CMD_FUNC_CHANGE_FACE_ID = 2,
  CMD_FUNC_CHECK_PT_ID = 3,  // measures a check point
  CMD_GUIDE_LIGHT = 12,      // on or off
  CMD_LOCK = 23,             // the telescope follows the prism, or no more
  CMD_SEARCH_RIGHT = 26,
  CMD_SEARCH_LEFT = 47,
  CMD_SEARCH_WINDOW = 225,  // in a window that the user sets
  CMD_LASER_POINTER = 31,   // on or off
  CMD_FUNC_ULTRA_FINE_AIM_TOGGLE_ID = 49,

  // ---- Station setup
  CMD_FUNC_CONTINUE_OPEN_SETUP = 44,  // goes on with one that was left open
  CMD_FUNC_START_NEW_SETUP = 780,     // application APP_SETUP
  CMD_SETUP_KNOWN_POINT = 783,
  CMD_RESECTION = 786,

  // ---- Points, codes and lines of the measuring job
  CMD_SURVEY = 10000,
  CMD_STAKEOUT = 10005,  // of the current selection
  CMD_DATA_MANAGEMENT = 600,
  CMD_FUNC_FREE_CODE_ID = 19,              // chooses a free code of the job and stores it with the present time
  CMD_TYPE_FREE_CODE = 32,                 // makes one in the job and stores it
  CMD_FUNC_CREATE_NEW_LINE_QUICK_ID = 38,  // opens a line with the code in QuickFeatureC
  CMD_FUNC_CREATE_NEW_AREA_QUICK_ID = 39,
  CMD_INVERSE = 12202,  // application APP_INVERSE

  // ---- Scans and pictures
  CMD_DEFINE_SCAN = 650,   // leaves a scan record in state 1
  CMD_MEASURE_SCAN = 652,  // state 2 when it is complete
  CMD_SCREENSHOT = 48,     // into the image folder of the measuring job

  // ---- Files and connections
  CMD_EXPORT_FORMAT_FILE = 700,
  CMD_EXPORT_STYLE_SHEET = 14056,
  CMD_EXPORTS = 1004,      // list of the exports
  CMD_IMPORT_XML = 14003,  // into a job of its own, which becomes the measuring job
  CMD_INTERFACES = 215,
  CMD_INTERNET = 764,
  CMD_SKY_PLOT = 411,
};

// For GUI::AppMgntC, and as the owner of texts.
enum HostApplicationT {
  APP_FIRST = 10000,  // with APP_LAST for GetCount: any app
  APP_STAKEOUT = CMD_STAKEOUT,
  APP_INVERSE = 10020,
  APP_SETUP = 10070,
  APP_LAST = 65535,
};

// For BusinessContainerC::GetBusiness. Their classes stand in measure/Business.h and screens/Drive.h.
enum HostBusinessT {
  BUSINESS_GNSS_POSITION = 0,  // GpsPositionHelperI
  BUSINESS_TPS_SENSOR = 6,     // TpsSensorHelperI
  BUSINESS_TPS_POSITION = 7,   // TpsPositionHelperI
  BUSINESS_TURN = 10,          // TpsPositI
  BUSINESS_DRIVE = 47,         // VaultnetDriveHelper
};

// For ControllerFactoryContainerC::Create. The controller comes uninitialised: set its title, change the options of its
// model, or run OnInitController and take pages away before you add it.
enum HostControllerT {
  // ---- Measuring. The model is an ABL::SurveyModelC; bit 2 of its options closes with 1 after one point
  CTL_MEASURE_GNSS_POINT = 115,
  CTL_MEASURE_TPS_POINTS = 117,
  CTL_MEASURE_TPS_POINT = 146,
  CTL_AVERAGE = 150,  // the point that the model stored last, with its measurements
  CTL_CHECK_POINT = 103,
  CTL_CHECK_BACKSIGHT = 145,

  // ---- The instrument
  CTL_TARGET_SETTINGS = 105,  // target and distance measurement
  CTL_JOYSTICK = 112,         // turns the telescope by keys
  CTL_LEVEL = 140,
  CTL_ID_RLX_OUTPUT = 207,  // ports and formats; choosing changes nothing until F1
  CTL_ATMOSPHERE = 209,     // dialog 0 is a GUI::TabbedDialogC with two pages or more
  CTL_SCALE = 210,

  // ---- Others
  CTL_SKETCH = 142,  // stored as an image of the job
  // Both take an ABL::DataExchangeC. Stake-out: ManStake, ManStore, StoreClose, StkPos, StnPos, HideFK5, HideSHFK3
  // (bool), MainTitle (text), StkPosE/N/H, StnPosE/N/H (double), StkPosSysK, StkPosDatK, StkPosHtK, DtmUse (int).
  // Setup: dDefInstHgt (double), eRunningMode (int), strPointCodeName (text).
  CTL_STAKE_POINT = 1002,
  CTL_QUICK_SETUP = 2499,  // there only when the app with it is installed
};

// For ControlFactoryContainerC::Create, and for information pages. A line comes with its caption and its input. It
// shows the value of its model, follows the model's notices and writes input back. Without a model it waits for
// SetModel, which answers false for one of the wrong class.
enum HostLineT {
  // ---- Jobs and points, without a model
  LINE_POINT_OF_JOB = 52,  // with access to data management
  LINE_DATA_JOB = 60,
  LINE_DTM_JOB = 61,
  LINE_MEASURING_JOB = 62,
  LINE_ROAD_JOB = 63,
  LINE_RAIL_JOB = 64,
  LINE_ANY_JOB = 65,
  LINE_COORDINATE_SYSTEM = 70,  // by name; the first entry is none

  // ---- The next point: any survey model
  LINE_POINT_ID = 230,
  LINE_CODE = 227,  // the first entry is none
  LINE_CODE_DESCRIPTION = 229,
  LINE_FIRST_ATTRIBUTE = 127,  // of the code; 128 to 130 the next ones
  LINE_QUALITY_2D = 233,
  LINE_QUALITY_3D = 234,
  LINE_EASTING = 405,
  LINE_NORTHING = 412,
  LINE_HEIGHT = 408,

  // ---- Survey model of the GNSS receiver
  LINE_ANTENNA_HEIGHT = 340,
  LINE_POSITIONS_TAKEN = 345,
  LINE_POSITIONS_LEFT = 346,

  // ---- Survey model of the total station
  LINE_AZIMUTH = 401,
  LINE_HZ = 489,
  LINE_V = 490,
  LINE_SLOPE_DISTANCE = 491,
  LINE_HEIGHT_DIFFERENCE = 409,
  LINE_HORIZONTAL_DISTANCE = 410,
  LINE_REFLECTOR = 488,
  LINE_REFLECTOR_HEIGHT = 421,
  LINE_REFLECTOR_CONSTANT = 431,
  LINE_DISTANCE_MODE = 487,
  LINE_AVERAGED_DISTANCES = 484,
  LINE_AIMING = 482,
  LINE_VISIBILITY = 483,
};
}
