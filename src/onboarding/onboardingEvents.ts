import type { Connections } from '#/communication/connections/connection';
import type { Room } from '#/devices/roomsSlice';

/** The events that the screen sends to a setup. Each step ignores all events that it isn't waiting for. */
export type OnboardingEvents =
  | { type: 'START' | 'NEXT' | 'BACK' | 'SKIP' | 'SUBMIT' }
  /** Sent when the location permission has been granted, or when the user retries because the phone had no Wi-Fi. */
  | { type: 'CHECK_AGAIN' }
  | { type: 'RETRY' | 'RETRY_DEVICE_CONNECTION' }
  | { type: 'QR_CODE_SCAN_SUCCEED' | 'QR_CODE_SCAN_FAILED' }
  | { type: 'ENTER_SSID' | 'ENTER_PASSWORD' | 'ENTER_VIRTUAL_IP'; data: string }
  | { type: 'SET_ROOM'; data: Room }
  /** All device connections. Sent at once and then every second while the setup waits for its device to connect. */
  | { type: 'UPDATE_CONNECTIONS'; data: Connections };
