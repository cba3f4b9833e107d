import { describe, expect, it } from 'vitest';
import { MusicSyncBack } from './index';
import { drawIcon } from './testing/drawIcon';

// The feature Music Sync has the name of the brand in its background. Its canvas is 280 pixels wide and 64 pixels high.
describe('the name of the brand', () => {
  it('fills its canvas while Music Sync is running', () => {
    const canvas = drawIcon(MusicSyncBack, { active: true, iconColor: '#000' });

    expect(measureName(canvas)).toEqual({ left: 0, width: 280, height: 64 });
  });

  it('is half as large and centred while Music Sync isn’t running', () => {
    const canvas = drawIcon(MusicSyncBack, { active: false, iconColor: '#000' });

    expect(measureName(canvas)).toEqual({ left: 70, width: 140, height: 32 });
  });
});

function measureName(canvas: SVGSVGElement) {
  const name = canvas.querySelector('path')!.getBoundingClientRect();
  return {
    left: Math.round(name.left - canvas.getBoundingClientRect().left),
    width: Math.round(name.width),
    height: Math.round(name.height),
  };
}
