import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { expect } from 'vitest';
import type { TestHome } from '../../testing/startTestHome.ts';

/** Opens a phone that broadcasts the colours of the music to a UDP port of all lamps. */
export async function openMusicPhone(home: TestHome, port: number) {
  const address = `${home.subnet}.202`;
  const socket = createSocket('udp4');
  socket.bind(0, address);
  await once(socket, 'listening');
  socket.setBroadcast(true);
  return {
    address,
    /** Broadcasts a colour such as "#004d47" until all lamps that follow the music have received it. */
    async broadcastToAllLamps(color: string) {
      // An LED strip starts to receive the music only now. Once it shows the colour, all lamps have received it.
      const lastReceiver = home.device('Shelf strip');
      lastReceiver.phones.add(address);
      lastReceiver.change({ external: { mode: 'EXT_OFF' } }); // so that it forgets an earlier colour
      lastReceiver.change({ external: { mode: 'EXT_UDP', port } });

      const redGreenBlue = Buffer.from(color.slice(1), 'hex');
      const message = Uint8Array.of(2, 5, ...redGreenBlue);
      await expect
        .poll(() => {
          socket.send(message, port, '127.255.255.255');
          return lastReceiver.musicColor;
        })
        .toBe(color);
    },
    close: () => socket.close(),
  };
}
