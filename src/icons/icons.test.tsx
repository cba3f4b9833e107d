import { type ComponentType, createElement } from 'react';
import { Animated } from 'react-native';
import { describe, expect, it, test, vi } from 'vitest';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import * as icons from './index';
import { scenePaths } from './outlines.generated';
import { drawIcon } from './testing/drawIcon';
import { iconNames } from './testing/iconNames';

test('the index exports all icons', () => {
  expect(Object.keys(icons).sort()).toEqual(iconNames);
});

describe('every icon', () => {
  it('paints something inside its canvas, without logging an error', () => {
    const logError = vi.spyOn(console, 'error');
    drawPage(iconComponents.map(([name, Icon]) => createElement(Icon, { key: name, ...propsOf(name) })));

    const drawings = document.querySelectorAll('svg');
    iconComponents.forEach(([name], index) => {
      expect(paintsInside(drawings[index]!), name).toBe(true);
    });
    expect(logError).not.toHaveBeenCalled();
  });

  it('has ids that no other drawing on the page uses, not even a second one of the same icon', () => {
    const drawAll = (copy: string) =>
      iconComponents.map(([name, Icon]) => createElement(Icon, { key: copy + name, ...propsOf(name) }));
    drawPage([...drawAll('first'), ...drawAll('second')]);

    const ids = Array.from(document.querySelectorAll('svg [id]'), ({ id }) => id);
    expect(ids.length).toBeGreaterThan(10);
    expect(new Set(ids).size).toBe(ids.length);
  });
});

describe('the size of an icon', () => {
  it('is 32 by default', () => {
    expect(sizeOf(drawIcon(icons.Star, {}))).toEqual({ width: '32', height: '32', viewBox: null });
  });

  it('can be 0', () => {
    expect(sizeOf(drawIcon(icons.Star, { size: 0 }))).toEqual({ width: '0', height: '0', viewBox: null });
  });

  it('can be overridden like all attributes of the canvas', () => {
    const icon = drawIcon(icons.Star, { size: 46, width: 20, viewBox: '0 0 9 9' });
    expect(sizeOf(icon)).toEqual({ width: '20', height: '46', viewBox: '0 0 9 9' });
  });

  it('scales the shape of a scene', () => {
    const shape = drawIcon(icons.Star, { size: 48 }).querySelector('path')!;
    expect(shape.getAttribute('transform')).toBe('scale(1.5)');
  });

  it('scales drawings with a view box', () => {
    const size64 = { width: '64', height: '64' };
    expect(sizeOf(drawIcon(icons.RoomIcon, { size: 64 }))).toEqual({ ...size64, viewBox: '0 0 32 32' });
    expect(sizeOf(drawIcon(icons.DeviceHub, { size: 64 }))).toEqual({ ...size64, viewBox: '0 0 40 40' });
    expect(sizeOf(drawIcon(icons.ExpandIconV2, { size: 64 }))).toEqual({ ...size64, viewBox: null });
  });

  it('is the width of an icon that isn’t square', () => {
    const icon = drawIcon(icons.ExternalLink, { size: 54 });
    expect(sizeOf(icon)).toEqual({ width: '54', height: '56', viewBox: '0 0 27 28' });
  });
});

describe('the colour of a scene’s icon', () => {
  it('is missing if none is given', () => {
    const shape = drawIcon(icons.Star, {}).querySelector('path')!;
    expect(getComputedStyle(shape).fill).toBe('none');
  });

  it('can be animated', () => {
    const progress = new Animated.Value(0);
    const animatedColor = progress.interpolate({ inputRange: [0, 1], outputRange: ['#000000', '#ffffff'] });
    const icon = drawIcon(icons.AirPuvraSceneIcon, { animatedColor, iconColor: '#ff0000' });
    const fill = () => getComputedStyle(icon.querySelector('path')!).fill;
    expect(fill()).toBe('rgb(0, 0, 0)');

    progress.setValue(0.4);
    redraw();
    expect(fill()).toBe('rgb(102, 102, 102)');

    progress.setValue(1);
    redraw();
    expect(fill()).toBe('rgb(255, 255, 255)');
  });
});

describe('an icon that is selected by an id', () => {
  const drawings = {
    scene: (icon?: string) => drawIcon(icons.AirPuvraSceneIcon, { icon }).innerHTML,
    menu: (icon?: string) => drawIcon(icons.MenuIcon, { icon }).innerHTML,
    lamp: (productId?: string) => drawIcon(icons.BulbIcon, { productId }).innerHTML,
  };

  it.each([
    ['scene', { known: 'scene_garden', fallback: 'scene_star' }],
    ['menu', { known: 'add_timer', fallback: 'add_routine' }],
    ['lamp', { known: '@tovra.lighting.rgb-cw-ww.gu10-dev', fallback: '@tovra.lighting.cw-ww.e27' }],
  ] as const)('has a fallback for unknown ids: %s', (kind, { known, fallback }) => {
    const draw = drawings[kind];
    expect(draw(known)).not.toBe(draw(fallback));
    for (const unknown of ['constructor', '__proto__', known.toUpperCase(), '', undefined]) {
      expect(draw(unknown), `${unknown}`).toBe(draw(fallback));
    }
  });

  it.each([
    ['scene_user', icons.UserIcon],
    ['scene_garage', icons.GarageSceneIcon],
    ['scene_laundry', icons.LaundrySceneIcon],
  ])('has the same shape as the icon that always shows that scene: %s', (icon, SceneIcon) => {
    const shapeOf = (drawing: Element) => drawing.querySelector('path')!.getAttribute('d');
    expect(shapeOf(drawIcon(icons.AirPuvraSceneIcon, { icon }))).toBe(scenePaths.get(icon));
    expect(shapeOf(drawIcon(SceneIcon, {}))).toBe(scenePaths.get(icon));
  });
});

type AnyIcon = ComponentType<Record<string, unknown>>;
const iconComponents = (Object.entries(icons) as [string, AnyIcon][]).filter(
  ([, exported]) => typeof exported === 'function',
);

/** Returns the colours of an icon, and the other props that it requires. */
function propsOf(name: string): Record<string, unknown> {
  const black = '#111111';
  const colors = { iconColor: black, textColor: black, inactiveTabColor: black, iconLineColor: black };
  const props: Record<string, object> = {
    AirQualityShowOnSlider: { width: 100 },
    Battery: { ...colors, variant: 'info', percentage: 50 },
    CircularProgress: { radius: 12, strokeWidth: 2, percentage: 50 },
    MusicSyncWaveIcon: { flip: 0, colorStep: 3, displayStyle: 1 },
    TabIcon: { ...colors, iconName: 'navigation_home' },
  };
  return { ...(props[name] ?? colors) };
}

/** Returns whether at least one shape has a colour and lies inside the canvas. */
function paintsInside(drawing: SVGSVGElement): boolean {
  const canvas = drawing.getBoundingClientRect();
  return Array.from(drawing.querySelectorAll('path, rect, circle')).some((shape) => {
    const { fill, stroke } = getComputedStyle(shape);
    const { left, right, bottom } = shape.getBoundingClientRect();
    const isInside = right > canvas.left && left < canvas.right && bottom > canvas.top;
    return isInside && (fill !== 'none' || stroke !== 'none');
  });
}

const sizeOf = (drawing: SVGSVGElement) => ({
  width: drawing.getAttribute('width'),
  height: drawing.getAttribute('height'),
  viewBox: drawing.getAttribute('viewBox'),
});
