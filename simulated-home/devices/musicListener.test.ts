import { createSocket } from 'node:dgram';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { seedHome } from '../seedHome.ts';
import { startHome } from '../startHome.ts';
import { testSubnet } from '../testing/testSubnet.ts';

test('a lamp that is set to follow music only accepts colours from its own phones', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'music-'));
  const subnet = testSubnet();
  const cloudAddress = `${subnet}.200:0`;
  const home = await startHome({ folder, deviceSubnet: subnet, cloudAddress, controlAddress: cloudAddress });
  const socket = createSocket('udp4');
  try {
    await new Promise<void>((resolve) => socket.bind(0, `${subnet}.201`, resolve));
    socket.setBroadcast(true);
    const [strip, sofa, bedside] = ['Shelf strip', 'Sofa lamp', 'Bedside lamp'].map(home.device);
    await seedHome(home); // sets the strip to follow the music
    strip!.change({ external: { port: 50_123 } });
    sofa!.change({ external: { mode: 'EXT_UDP', port: 50_123 } });
    const play = (device: typeof sofa) => {
      socket.send(Uint8Array.of(2, 5, 0, 77, 71), 50_123, '127.255.255.255');
      return device!.musicColor;
    };
    for (const device of [strip!, bedside!]) device.phones.add(`${subnet}.201`);
    await expect.poll(() => play(strip)).toBe('#004d47');
    expect([sofa!.musicColor, bedside!.musicColor]).toEqual([null, null]);

    const { state } = sofa!;
    sofa!.phones.add(`${subnet}.201`);
    await expect.poll(() => play(sofa)).toBe('#004d47');
    expect(sofa!.state).toEqual(state);
    sofa!.change({ external: { mode: 'EXT_OFF' } });
    expect(sofa!.musicColor).toBeNull();

    // While its links at home are cut, the lamp gets no colours, even if the cloud sets it to follow the music.
    await sofa!.atHome.unplug();
    sofa!.change({ external: { mode: 'EXT_UDP' } });
    for (const mode of ['EXT_OFF', 'EXT_UDP']) strip!.change({ external: { mode } });
    await expect.poll(() => play(strip)).toBe('#004d47');
    expect(sofa!.musicColor).toBeNull();
  } finally {
    socket.close();
    await home.close();
    rmSync(folder, { recursive: true });
  }
});
