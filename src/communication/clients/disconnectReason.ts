/**
 * Names why a link ended. `WIFI_SWITCH` is 0, thus falsy.
 */
export enum DisconnectReason {
  WIFI_SWITCH,
  PING_FAIL,
  ENCRYPTION_FAIL,
  FW_UPDATE,
  TCP_SOCKET_ERROR,
  TCP_SOCKET_CLOSED,
}

export interface DisconnectOptions {
  disconnectReason?: DisconnectReason;
}
