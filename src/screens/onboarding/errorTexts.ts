import { ErrorCodes } from '#/devices/errorCodes';

const texts: Partial<Record<ErrorCodes, string>> = {
  [ErrorCodes.NO_SOCKET]: 'onboarding:error_no_socket',
  [ErrorCodes.DEVICE_TIMEOUT]: 'onboarding:error_device_timeout',
  [ErrorCodes.MESSAGE_TYPE]: 'onboarding:error_message_type',
  [ErrorCodes.FETCH_MQTT]: 'onboarding:error_fetching_mqtt',
  [ErrorCodes.AP_LOCATION_SERVICE]: 'onboarding:error_location_service',
  [ErrorCodes.AP_LOCATION_PERMISSION]: 'onboarding:error_location_permission',
  [ErrorCodes.AP_CONNECTION]: 'onboarding:error_connecting_access_point',
  [ErrorCodes.WIFI_CONFIGURATION]: 'onboarding:error_while_configuring_wifi',
  [ErrorCodes.WIFI_CONNECTION]: 'onboarding:error_while_geting_wifi_ssid',
  [ErrorCodes.CREATE_KEYS]: 'onboarding:error_create_keys',
  [ErrorCodes.FORCE_WIFI]: 'onboarding:error_force_wifi',
  [ErrorCodes.STOP_FORCE_WIFI]: 'onboarding:error_stop_force_wifi',
  [ErrorCodes.CONNECT_TCP]: 'onboarding:error_connect_tcp',
  [ErrorCodes.REQUEST_SCAN]: 'onboarding:error_request_wifi_scan',
  [ErrorCodes.SEND_DATA]: 'onboarding:error_send_data',
  [ErrorCodes.GET_DEVICE_INFO]: 'onboarding:error_get_device_info',
  [ErrorCodes.WAIT_FOR_DEVICE]: 'onboarding:error_wifi_crendentials',
  [ErrorCodes.DEVICE_IN_USE]: 'onboarding:error_device_in_use',
  [ErrorCodes.UPDATE_FIRMWARE]: 'onboarding:error_firmware_update',
  [ErrorCodes.SENDING_FIRMWARE_UPDATE]: 'onboarding:error_firmware_update',
  [ErrorCodes.UPDATE_FIRMWARE_TIMEOUT]: 'onboarding:error_firmware_update',
};

/** Returns the translation key of the error message. */
export const getErrorMessage = (errorCode: ErrorCodes | undefined): string =>
  (errorCode && texts[errorCode]) ?? 'onboarding:error_default';
