import { startPhoneLink } from '../../src/platform/startPhoneLink';
import { connectTcp } from '../../src/platform/tcp';
import { devicesPage } from './devicesPage';
import { linkPage } from './linkPage';
import { plainWork } from './plainWork';

/** What the bench asks of the page. */
export const benchPage = {
  ...linkPage,
  ...devicesPage,
  plainWork,
  /** Writes the time of each call to a device, with a pause between them as between a user's touches. */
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
