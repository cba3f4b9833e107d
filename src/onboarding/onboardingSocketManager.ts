import type { TcpSocket } from '#/platform/tcp';

let socket: TcpSocket | null = null;

/** Holds the connection to a new device in the device's own Wi-Fi. There is only one at a time. */
export const onboardingSocketManager = {
  get socket(): TcpSocket | null {
    return socket;
  },
  /** Call `destroyPreviousSocket` before opening a new connection. */
  setSocket(opened: TcpSocket): void {
    socket = opened;
  },
  destroyPreviousSocket(): void {
    socket?.destroy();
    socket = null;
  },
};
