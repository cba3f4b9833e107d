/*
 * Draws the icons that the index exports and checks the result: painted shapes, unique ids, canvas
 * size, scale, colours and the choice by id. The checks for every icon go through
 * `iconComponents`, `createAllIcons` and `propsOf`, so a new icon is included without a change
 * here, unless it requires props of its own. The other tests draw single icons with `drawIcon` and
 * read their attributes, computed styles or transformation matrix. The page needs a real layout,
 * because bounding boxes are measured.
 */
import { type ComponentType, createElement } from 'react';
import { Animated } from 'react-native';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import * as icons from './index';
import { drawIcon } from './testing/drawIcon';

describe('every icon', () => {
  it('paints something inside its canvas, without logging an error', () => {
    // The spy must exist before the icons are drawn, as React logs problems such as duplicate keys
    // during rendering.
    const logError = vi.spyOn(console, 'error');
    // Runs even if an expectation below fails, so that the spy doesn't stay on the console for
    // later tests.
    onTestFinished(() => logError.mockRestore());
    drawPage(createAllIcons());

    const faultyIcons = iconComponents.filter(([name]) => {
      const drawings = document.querySelectorAll(`div[title="${name}"] svg`);
      // An icon that draws nothing has no `svg` and counts as faulty. The length check also keeps
      // `drawings[0]` from being undefined.
      return drawings.length !== 1 || !paintsInside(drawings[0]!);
    });
    expect(faultyIcons.map(([name]) => name)).toEqual([]);
    expect(logError.mock.calls).toEqual([]);
  });

  it('has ids that no other drawing on the page uses, not even a second one of the same icon', () => {
    // The copy's name becomes part of each element's key, so both copies can stand side by side
    // without duplicate keys. Their titles remain the same.
    drawPage([...createAllIcons('first copy'), ...createAllIcons('second copy')]);

    const ids = Array.from(document.querySelectorAll('svg [id]'), ({ id }) => id);
    // Without this, the next check would also pass if no icon had an id.
    expect(ids.length).toBeGreaterThan(10);
    expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
  });
});

const measureCanvas = (icon: SVGSVGElement) => ({
  size: `${icon.getAttribute('width')} × ${icon.getAttribute('height')}`,
  viewBox: icon.getAttribute('viewBox'),
});

describe('the canvas of an icon', () => {
  it.each([
    ['is 32 × 32 by default', { props: {}, size: '32 × 32' }],
    ['has the size of the icon', { props: { size: 64 }, size: '64 × 64' }],
    ['can have the size 0', { props: { size: 0 }, size: '0 × 0' }],
  ])('%s', (_, { props, size }) => {
    expect(measureCanvas(drawIcon(icons.Star, props)).size).toBe(size);
  });

  it('has the size as its width if the icon is higher than wide', () => {
    const externalLink = drawIcon(icons.ExternalLink, { size: 54 });

    // The height follows from the view box: 54 × 28 / 27 = 56.
    expect(measureCanvas(externalLink)).toEqual({ size: '54 × 56', viewBox: '0 0 27 28' });
  });

  it('takes any attribute of an SVG element, which replaces that of the icon', () => {
    const star = drawIcon(icons.Star, { size: 46, width: 20, viewBox: '0 0 9 9' });

    expect(measureCanvas(star)).toEqual({ size: '20 × 46', viewBox: '0 0 9 9' });
  });
});

/** Returns how large a unit of the icon's drawing is on the screen, and where the drawing begins in the canvas. */
function measureDrawing(icon: SVGSVGElement) {
  // The matrix maps the path's units to the canvas. It includes a transform of the path itself, so
  // the first path of an icon measured here must not have one.
  const { a: scale, e: left, f: top } = icon.querySelector('path')!.getCTM()!;
  return { scale, left, top };
}

describe('in a canvas of 64 × 64, the drawing of', () => {
  it.each([
    ['a room is doubled, because it has 32 × 32 units', { Icon: icons.RoomIcon, scale: 2 }],
    ['a scene is doubled, because it has 32 × 32 units', { Icon: icons.Star, scale: 2 }],
    ['the hub is enlarged by 60 %, because it has 40 × 40 units', { Icon: icons.DeviceHub, scale: 1.6 }],
    ['the small arrow that expands a list keeps its size', { Icon: icons.ExpandIconV2, scale: 1 }],
  ])('%s', (_, { Icon, scale }) => {
    const icon = drawIcon(Icon, { size: 64 });

    expect(measureCanvas(icon).size).toBe('64 × 64');
    expect(measureDrawing(icon)).toEqual({ scale, left: 0, top: 0 });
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
    // `iconColor` is red, so black shows that the animated colour takes precedence.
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
  const shapeOf = (drawing: Element) => drawing.querySelector('path')!.getAttribute('d');

  it.each([
    ['a star for a scene', { draw: drawScene, defaultId: 'scene_star', otherId: 'scene_garden' }],
    ['a routine for a menu item', { draw: drawMenuItem, defaultId: 'add_routine', otherId: 'add_timer' }],
    ['a bulb for a lamp', { draw: drawLamp, defaultId: BULB, otherId: SPOTLIGHT }],
  ])('is %s if the id is unknown', (_, { draw, defaultId, otherId }) => {
    // Two known ids must give different shapes first. Otherwise, the loop below would also pass if
    // every id led to the same icon.
    const defaultShape = shapeOf(draw(defaultId));
    expect(shapeOf(draw(otherId))).not.toBe(defaultShape);

    // Two of these are properties of every JavaScript object. Known ids in capital letters are unknown, too.
    for (const id of [undefined, '', 'constructor', '__proto__', otherId.toUpperCase()])
      expect(shapeOf(draw(id)), id).toBe(defaultShape);
  });

  // These three scenes also have icons of their own, which screens use directly.
  it.each([
    ['scene_user', icons.UserIcon],
    ['scene_garage', icons.GarageSceneIcon],
    ['scene_laundry', icons.LaundrySceneIcon],
  ])('looks the same as the separate icon for that scene: %s', (id, SeparateIcon) => {
    expect(shapeOf(drawScene(id))).toBe(shapeOf(drawIcon(SeparateIcon, {})));
  });
});

type AnyIcon = ComponentType<Record<string, unknown>>;
/**
 * Keeps function components and drops exports such as constants. A component wrapped in `memo` or
 * `forwardRef` is an object, so it would be left out as well. The list is declared after the tests
 * that use it, which works because their bodies run once the module has loaded.
 */
const iconComponents = (Object.entries(icons) as [string, AnyIcon][]).filter(
  ([, exported]) => typeof exported === 'function',
);

/** Creates one element for each icon, with its name as the title. To draw the icons twice, give each copy another name. */
const createAllIcons = (copy = '') =>
  iconComponents.map(([name, Icon]) =>
    createElement('div', { key: copy + name, title: name }, createElement(Icon, propsOf(name))),
  );

/** Returns the colours of an icon, and the other props that it requires. Add those of new icons here. */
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
  // An entry replaces the default colours instead of adding to them, which is why `Battery` and
  // `TabIcon` spread `colors` themselves.
  return { ...(props[name] ?? colors) };
}

/** Returns whether at least one shape has a colour and lies inside the canvas. */
function paintsInside(drawing: Element): boolean {
  const canvas = drawing.getBoundingClientRect();
  return Array.from(drawing.querySelectorAll('path, rect, circle')).some((shape) => {
    const { fill, stroke } = getComputedStyle(shape);
    const { left, right, top, bottom } = shape.getBoundingClientRect();
    // A partial overlap is enough, but touching an edge is not: in a canvas from 0 to 24, a shape
    // from 20 to 30 counts and one from 24 to 30 doesn't.
    const isInside = right > canvas.left && left < canvas.right && bottom > canvas.top && top < canvas.bottom;
    return isInside && (fill !== 'none' || stroke !== 'none');
  });
}
