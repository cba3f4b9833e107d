import { startPhoneLink } from '../../src/platform/startPhoneLink';
import { connectTcp } from '../../src/platform/tcp';
import { devicesPage } from './devicesPage';
import { linkPage } from './linkPage';
import { plainWork } from './plainWork';

/** The functions that the bench calls in the page. */
export const benchPage = {
  ...linkPage,
  ...devicesPage,
  plainWork,
  /** Repeatedly sends the current time to a device, so that the device can measure how long each message takes. */
  async writeTimes(host: string, port: number, count: number, pause: number): Promise<void> {
    const socket = await connectTcp({ host, port });
    for (let i = 0; i < count; i++) {
      const time = new Float64Array([performance.timeOrigin + performance.now()]);
      await socket.write(new Uint8Array(time.buffer));
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
    await socket.end();
  },
};

startPhoneLink();
Object.assign(window, { benchPage });
