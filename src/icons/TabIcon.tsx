/*
 * Draws the icon of a navigation tab, whose symbol is looked up by name without the "_active"
 * ending.
 */
import { CalendarClock, Compass, House, Settings } from 'lucide';
import { Drawing } from './drawing/Drawing';
import { fill, line } from './drawing/shapes';
import type { IconProps } from './IconProps';

const TABS = new Map([
  ['navigation_home', House],
  ['navigation_automation', CalendarClock],
  ['navigation_settings', Settings],
  ['navigation_spotlight', Compass],
]);

/**
 * Without the g flag, `test` keeps no position between calls, so sharing the pattern is fine.
 */
const ACTIVE = /_active$/;

/** The icon is filled if its name ends with "_active", and empty for unknown names. */
export function TabIcon({ iconName = '', ...props }: IconProps & { iconName?: string }) {
  const symbol = TABS.get(iconName.replace(ACTIVE, ''));
  const shapes = symbol ? [line(symbol)] : [];
  // Placed first, so that the outline lies over the fill.
  if (symbol && ACTIVE.test(iconName)) shapes.unshift(fill(symbol, 'iconColor', 0.35));
  return <Drawing picture={{ shapes, width: 24, height: 24 }} {...props} />;
}
