/** The steps of a device's setup, which are the states of a state machine. `stepViews` has the view for each step. */
export type OnboardingSteps =
  // First steps:
  | 'IDLE'
  /** Explains how to reset the device, unless the user has turned that off. */
  | 'FACTORY_RESET'
  | 'CHECK_LOCATION_PERMISSION'
  | 'LOCATION_PERMISSION'
  /** For admins: asks for the address of a virtual device. */
  | 'VIRTUAL_DEVICE'
  | 'GET_CURRENT_SSID'
  | 'ERROR_WIFI_CONNECTION'
  // Steps over Bluetooth LE:
  | 'BLE_SCAN'
  | 'RETRY_BLE_SCAN'
  | 'CONNECT_BLE_DEVICE'
  /** Exchanges the proof of possession. */
  | 'SET_AND_GET_POP'
  | 'GET_DEVICE_IDENT'
  | 'VALIDATE_DEVICE_SUPPORT'
  | 'SCAN_NETWORKS'
  | 'SEND_CUSTOM_DATA'
  | 'PROVISION_CREDENTIALS'
  // Steps over the device's own Wi-Fi:
  | 'CONNECT_AP'
  | 'RETRY_CONNECT_AP'
  | 'FORCE_WIFI_USAGE'
  | 'CONNECT_TCP'
  | 'RETRY_CONNECT_TCP'
  | 'GET_DEVICE_INFO'
  | 'SEND_DATA'
  // Steps over Bluetooth LE as well as Wi-Fi:
  | 'CREATE_KEYS'
  | 'DISPLAY_DEVICE_INFO'
  /** If the device already belongs to the home, removes its old record. */
  | 'FORGET_FORMER_DEVICE'
  | 'UNSUPPORTED_DEVICE'
  | 'WIFI_PROMPT'
  | 'SAVE_DEVICE'
  // Steps while the device joins the home network:
  | 'DISABLE_FORCE_WIFI_USAGE'
  /** Waits until the phone has left the device's network. */
  | 'CHECK_NETWORK_STATE'
  | 'WIFI_RECONNECT_TIMEOUT'
  | 'START_NETWORK_LISTENERS'
  | 'WAIT_FOR_DEVICE_CONNECTION'
  | 'ERROR_DEVICE_CONNECTION'
  /** Checks whether the device is waiting to be set up again, as it does after a wrong password. */
  | 'FIND_DEVICE_AGAIN'
  /** Only for the LED strip. */
  | 'LENGTH_DETECTION'
  | 'CREATE_CLOUD_DEVICE'
  | 'FINISHED'
  // Steps only for the air purifier:
  | 'AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS'
  | 'AIR_PUVRA_WIZARD_QR_CODE_SCAN_INFO'
  | 'AIR_PUVRA_WIZARD_QR_CODE_SCAN_NOW'
  | 'AIR_PUVRA_WIZARD_FILTER_DETECTED'
  | 'AIR_PUVRA_WIZARD_FILTER_COULD_NOT_DETECTED'
  | 'AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE'
  | 'AIR_PUVRA_WIZARD_SEPERATED_LIGHT_CONTROL'
  // Steps for errors that have no step of their own:
  | 'ERROR'
  | 'RETRY';
