import type { TcpSocket } from '#/platform/tcp';

let socket: TcpSocket | null = null;

/** Holds the only connection to a device in its own Wi-Fi. */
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
