import { type ComponentType, createElement } from 'react';
import { Animated } from 'react-native';
import { describe, expect, it, vi } from 'vitest';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import * as icons from './index';
import { scenePaths } from './outlines.generated';
import { drawIcon } from './testing/drawIcon';

describe('every icon', () => {
  it('paints something inside its canvas, without logging an error', () => {
    const logError = vi.spyOn(console, 'error');
    drawPage(createAllIcons());

    for (const [name] of iconComponents) {
      const drawings = document.querySelectorAll(`div[title="${name}"] svg`);
      expect(drawings, name).toHaveLength(1);
      expect(paintsInside(drawings[0]!), name).toBe(true);
    }
    expect(logError).not.toHaveBeenCalled();
  });

  it('has ids that no other drawing on the page uses, not even a second one of the same icon', () => {
    drawPage([...createAllIcons('first copy'), ...createAllIcons('second copy')]);

    const ids = Array.from(document.querySelectorAll('svg [id]'), ({ id }) => id);
    expect(ids.length).toBeGreaterThan(10);
    expect(new Set(ids).size).toBe(ids.length);
  });
});

describe('the canvas of an icon', () => {
  it('is 32 points wide and high by default', () => {
    expect(canvasOf(drawIcon(icons.Star, {}))).toMatchObject({ width: '32', height: '32' });
  });

  it('has the size of the icon, even if that is 0', () => {
    expect(canvasOf(drawIcon(icons.Star, { size: 64 }))).toMatchObject({ width: '64', height: '64' });
    expect(canvasOf(drawIcon(icons.Star, { size: 0 }))).toMatchObject({ width: '0', height: '0' });
  });

  it('has the size as its width if the icon isn’t square', () => {
    const icon = drawIcon(icons.ExternalLink, { size: 54 }); // twice its usual 27 × 28 points

    expect(canvasOf(icon)).toEqual({ width: '54', height: '56', viewBox: '0 0 27 28' });
  });

  it('takes any attribute of an SVG element, which replaces that of the icon', () => {
    const icon = drawIcon(icons.Star, { size: 46, width: 20, viewBox: '0 0 9 9' });

    expect(canvasOf(icon)).toEqual({ width: '20', height: '46', viewBox: '0 0 9 9' });
  });
});

/** An icon has either a view box, which makes the browser scale the drawing, or shapes that are scaled separately. */
describe('an icon that is drawn larger than designed', () => {
  it.each([
    ['a room', { Icon: icons.RoomIcon, viewBox: '0 0 32 32' }],
    ['the hub', { Icon: icons.DeviceHub, viewBox: '0 0 40 40' }],
  ])('is scaled by its view box: %s', (_, { Icon, viewBox }) => {
    expect(canvasOf(drawIcon(Icon, { size: 64 }))).toEqual({ width: '64', height: '64', viewBox });
  });

  it('has a larger shape if it shows a scene', () => {
    const icon = drawIcon(icons.Star, { size: 48 }); // designed for 32

    expect(canvasOf(icon).viewBox).toBeNull();
    expect(icon.querySelector('path')!.getAttribute('transform')).toBe('scale(1.5)');
  });

  it('keeps its small arrow if it expands a list', () => {
    const icon = drawIcon(icons.ExpandIconV2, { size: 64 });

    // Only the canvas grows.
    expect(canvasOf(icon)).toEqual({ width: '64', height: '64', viewBox: null });
  });
});

describe('the colour of a scene’s icon', () => {
  it('is transparent by default', () => {
    const shape = drawIcon(icons.Star, {}).querySelector('path')!;
    expect(getComputedStyle(shape).fill).toBe('none');
  });

  it('can be animated', () => {
    const progress = new Animated.Value(0);
    const fromBlackToWhite = progress.interpolate({
      inputRange: [0, 1],
      outputRange: ['#000000', '#ffffff'],
    });
    const icon = drawIcon(icons.AirPuvraSceneIcon, { animatedColor: fromBlackToWhite, iconColor: '#ff0000' });
    const fill = () => getComputedStyle(icon.querySelector('path')!).fill;
    expect(fill()).toBe('rgb(0, 0, 0)');

    progress.setValue(0.4);
    redraw();
    expect(fill()).toBe('rgb(102, 102, 102)'); // 40% of 255

    progress.setValue(1);
    redraw();
    expect(fill()).toBe('rgb(255, 255, 255)');
  });
});

/** Scenes, menu items and products name their icons by an id, which can come from the cloud. */
describe('an icon that is selected by an id', () => {
  const drawScene = (icon?: string) => drawIcon(icons.AirPuvraSceneIcon, { icon });
  const drawMenuItem = (icon?: string) => drawIcon(icons.MenuIcon, { icon });
  const drawLamp = (productId?: string) => drawIcon(icons.BulbIcon, { productId });
  const BULB = '@tovra.lighting.cw-ww.e27';
  const SPOTLIGHT = '@tovra.lighting.rgb-cw-ww.gu10-dev';

  it.each([
    ['a star for a scene', { draw: drawScene, defaultId: 'scene_star', otherId: 'scene_garden' }],
    ['a routine for a menu item', { draw: drawMenuItem, defaultId: 'add_routine', otherId: 'add_timer' }],
    ['a bulb for a lamp', { draw: drawLamp, defaultId: BULB, otherId: SPOTLIGHT }],
  ])('is %s if the id is unknown', (_, { draw, defaultId, otherId }) => {
    const defaultIcon = draw(defaultId).innerHTML;
    expect(draw(otherId).innerHTML).not.toBe(defaultIcon);

    // Two of these are properties of every JavaScript object. Known ids in capital letters are unknown, too.
    for (const id of [undefined, '', 'constructor', '__proto__', otherId.toUpperCase()])
      expect(draw(id).innerHTML, id).toBe(defaultIcon);
  });

  // These three scenes also have icons of their own, which screens use directly.
  it.each([
    ['scene_user', icons.UserIcon],
    ['scene_garage', icons.GarageSceneIcon],
    ['scene_laundry', icons.LaundrySceneIcon],
  ])('looks the same as the separate icon for that scene: %s', (id, SeparateIcon) => {
    const shapeOf = (drawing: Element) => drawing.querySelector('path')!.getAttribute('d');
    const shape = shapeOf(drawIcon(icons.AirPuvraSceneIcon, { icon: id }));

    expect(shape).toBe(scenePaths.get(id));
    expect(shapeOf(drawIcon(SeparateIcon, {}))).toBe(shape);
  });
});

type AnyIcon = ComponentType<Record<string, unknown>>;
const iconComponents = (Object.entries(icons) as [string, AnyIcon][]).filter(
  ([, exported]) => typeof exported === 'function',
);

/** Creates one element for each icon, with its name as the title. To draw the icons twice, give each copy another name. */
const createAllIcons = (copy = '') =>
  iconComponents.map(([name, Icon]) =>
    createElement('div', { key: copy + name, title: name }, createElement(Icon, propsOf(name))),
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
function paintsInside(drawing: Element): boolean {
  const canvas = drawing.getBoundingClientRect();
  return Array.from(drawing.querySelectorAll('path, rect, circle')).some((shape) => {
    const { fill, stroke } = getComputedStyle(shape);
    const { left, right, top, bottom } = shape.getBoundingClientRect();
    const isInside = right > canvas.left && left < canvas.right && bottom > canvas.top && top < canvas.bottom;
    return isInside && (fill !== 'none' || stroke !== 'none');
  });
}

const canvasOf = (drawing: SVGSVGElement) => ({
  width: drawing.getAttribute('width'),
  height: drawing.getAttribute('height'),
  viewBox: drawing.getAttribute('viewBox'),
});
