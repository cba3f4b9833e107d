import type { TcpSocket } from '#/platform/tcp';

let socket: TcpSocket | null = null;

/** Holds the one link to a device in its own Wi-Fi. */
export const onboardingSocketManager = {
  get socket(): TcpSocket | null {
    return socket;
  },
  /** Whoever opens a link destroys the previous one first. */
  setSocket(opened: TcpSocket): void {
    socket = opened;
  },
  destroyPreviousSocket(): void {
    socket?.destroy();
    socket = null;
  },
};
