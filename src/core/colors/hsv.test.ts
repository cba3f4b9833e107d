import { describe, expect, it } from 'vitest';
import { getHueAndSaturation, hsvToHex } from './hsv';

/** The colour wheel shows each hue at an angle, and each saturation at a distance from its white centre. */
describe('on the colour wheel', () => {
  it.each([
    ['red', { color: '#ff0000', hue: 0, saturation: 1 }],
    ['yellow', { color: '#ffff00', hue: 60, saturation: 1 }],
    ['green', { color: '#00ff00', hue: 120, saturation: 1 }],
    ['blue', { color: '#0000ff', hue: 240, saturation: 1 }],
    ['magenta', { color: '#ff00ff', hue: 300, saturation: 1 }],
    ['pale red', { color: '#ff8080', hue: 0, saturation: 0.498 }],
    ['white', { color: '#ffffff', hue: 0, saturation: 0 }],
  ])('%s has its own place, which gives the same colour again', (_, { color, hue, saturation }) => {
    const place = getHueAndSaturation(color);
    expect(place.hue).toBeCloseTo(hue);
    expect(place.saturation).toBeCloseTo(saturation);
    expect(hsvToHex(place.hue, place.saturation, 1)).toBe(color);
  });

  it('a dark colour has the place of a bright one', () => {
    const halfwayToRed = { hue: 0, saturation: 0.5 };
    expect(getHueAndSaturation('#804040')).toEqual(halfwayToRed);
  });

  it('black and invalid colours are in the centre', () => {
    const centre = { hue: 0, saturation: 0 };
    expect(getHueAndSaturation('#000000')).toEqual(centre);
    expect(getHueAndSaturation('')).toEqual(centre);
  });
});
