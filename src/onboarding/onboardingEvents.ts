import type { Connections } from '#/communication/connections/connection';
import type { Room } from '#/devices/roomsSlice';

/** What the screen and its views tell a run. A step ignores what it does not wait for. */
export type OnboardingEvents =
  | { type: 'START' | 'NEXT' | 'BACK' | 'SKIP' | 'SUBMIT' }
  /** The permission or the phone's Wi-Fi may be there now. */
  | { type: 'CHECK_AGAIN' }
  | { type: 'RETRY' | 'RETRY_DEVICE_CONNECTION' }
  | { type: 'QR_CODE_SCAN_SUCCEED' | 'QR_CODE_SCAN_FAILED' }
  | { type: 'ENTER_SSID' | 'ENTER_PASSWORD' | 'ENTER_VIRTUAL_IP'; data: string }
  | { type: 'SET_ROOM'; data: Room }
  /** All live connections, at once and then every second while the device may come home. */
  | { type: 'UPDATE_CONNECTIONS'; data: Connections };
