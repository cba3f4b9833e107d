/** The codes that error messages show when a device setup fails. */
export const ErrorCodes = {
  AP_CONNECTION: 'OE-APC',
  WIFI_CONFIGURATION: 'OE-WFC',
  WIFI_CONNECTION: 'OE-WCO',
  CREATE_KEYS: 'OE-CKE',
  CONNECT_TCP: 'OE-CTC',
  FETCH_MQTT: 'OE-FMQ',
  FORCE_WIFI: 'OE-FWI',
  GET_DEVICE_INFO: 'OE-GDI',
  AP_LOCATION_PERMISSION: 'OE-LOP',
  AP_LOCATION_SERVICE: 'OE-LOS',
  REQUEST_SCAN: 'OE-RSC',
  SEND_DATA: 'OE-SDA',
  STOP_FORCE_WIFI: 'OE-SFW',
  WAIT_FOR_DEVICE: 'OE-WFD',
  CREATE_CLOUD_DEVICE: 'OE-CCD',
  UPDATE_FIRMWARE: 'OE-FWU',
  UPDATE_FIRMWARE_TIMEOUT: 'OE-UFT',
  SENDING_FIRMWARE_UPDATE: 'OE-SFU',
  NO_SOCKET: 'OE-SKT',
  DEVICE_TIMEOUT: 'OE-DTO',
  /** The device sent a packet of a type that isn't used in a setup. */
  MESSAGE_TYPE: 'OE-WMT',
  /** The device already belongs to the home, and hasn't been reset. */
  DEVICE_IN_USE: 'OE-DIU',
  BLE_POWERED_OFF: 'OE-BLE_OFF',
  CALIBRATION_TIMEOUT: 'OE-CAL_TO',
  CONNECT_BLE_ERROR: 'OE-BLE_ERR',
} as const;
export type ErrorCodes = (typeof ErrorCodes)[keyof typeof ErrorCodes];
