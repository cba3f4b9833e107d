import type { RGBColor } from '#/core/colors/colors';

const COLOR = 2;
const LENGTH = 5;

const toByte = (channel: number) => Math.max(0, Math.min(255, Math.round(channel)));

/** Returns the datagram that sets the colour of all lamps that follow the music. */
export const encodeColorDatagram = ({ red, green, blue }: RGBColor): Uint8Array =>
  Uint8Array.of(COLOR, LENGTH, toByte(red), toByte(green), toByte(blue));
