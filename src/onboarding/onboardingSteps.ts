/** Where a set-up is: the states of its machine. `stepViews` says what each shows. */
export type OnboardingSteps =
  // The start
  | 'IDLE'
  /** How to reset the device, unless the user has switched the notice off. */
  | 'FACTORY_RESET'
  | 'CHECK_LOCATION_PERMISSION'
  | 'LOCATION_PERMISSION'
  /** Admin: the address of a virtual device. */
  | 'VIRTUAL_DEVICE'
  | 'GET_CURRENT_SSID'
  | 'ERROR_WIFI_CONNECTION'
  // Over Bluetooth LE
  | 'BLE_SCAN'
  | 'RETRY_BLE_SCAN'
  | 'CONNECT_BLE_DEVICE'
  /** The proof of possession. */
  | 'SET_AND_GET_POP'
  | 'GET_DEVICE_IDENT'
  | 'VALIDATE_DEVICE_SUPPORT'
  | 'SCAN_NETWORKS'
  | 'SEND_CUSTOM_DATA'
  | 'PROVISION_CREDENTIALS'
  // Over the device's own Wi-Fi
  | 'CONNECT_AP'
  | 'RETRY_CONNECT_AP'
  | 'FORCE_WIFI_USAGE'
  | 'CONNECT_TCP'
  | 'RETRY_CONNECT_TCP'
  | 'GET_DEVICE_INFO'
  | 'SEND_DATA'
  // Either way
  | 'CREATE_KEYS'
  | 'DISPLAY_DEVICE_INFO'
  /** One that is set up again leaves the home first. */
  | 'FORGET_FORMER_DEVICE'
  | 'UNSUPPORTED_DEVICE'
  | 'WIFI_PROMPT'
  | 'SAVE_DEVICE'
  // The device moves to the home network
  | 'DISABLE_FORCE_WIFI_USAGE'
  /** Until the phone has left the device's network. */
  | 'CHECK_NETWORK_STATE'
  | 'WIFI_RECONNECT_TIMEOUT'
  | 'START_NETWORK_LISTENERS'
  | 'WAIT_FOR_DEVICE_CONNECTION'
  | 'ERROR_DEVICE_CONNECTION'
  /** Whether it waits to be set up once more, as after a wrong password. */
  | 'FIND_DEVICE_AGAIN'
  /** Only the LED strip. */
  | 'LENGTH_DETECTION'
  | 'CREATE_CLOUD_DEVICE'
  | 'FINISHED'
  // Only the air purifier
  | 'AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS'
  | 'AIR_PUVRA_WIZARD_QR_CODE_SCAN_INFO'
  | 'AIR_PUVRA_WIZARD_QR_CODE_SCAN_NOW'
  | 'AIR_PUVRA_WIZARD_FILTER_DETECTED'
  | 'AIR_PUVRA_WIZARD_FILTER_COULD_NOT_DETECTED'
  | 'AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE'
  | 'AIR_PUVRA_WIZARD_SEPERATED_LIGHT_CONTROL'
  // Whatever else goes wrong
  | 'ERROR'
  | 'RETRY';
