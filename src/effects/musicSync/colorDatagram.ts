import type { RGBColor } from '#/core/colors/colors';

const COLOR = 2;
const LENGTH = 5;

const toByte = (channel: number) => Math.max(0, Math.min(255, Math.round(channel)));

/** What lamps that follow the music take from the network. */
export const encodeColorDatagram = ({ red, green, blue }: RGBColor): Uint8Array =>
  Uint8Array.of(COLOR, LENGTH, toByte(red), toByte(green), toByte(blue));
