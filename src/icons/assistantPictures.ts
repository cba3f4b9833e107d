import { CalendarClock, Fish, HandFist, House, Mic } from 'lucide';
import { picture } from './drawing/Drawing';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle, type Outline, rect } from './drawing/paths';
import { area, fill, line, type Paint, place, type Shape } from './drawing/shapes';

const appTile = (symbol: Outline): Shape[] => [
  area(rect(7, 11, 38, 38, 10), 'primaryColor', 'textColor'),
  ...place([line(symbol, FIXED_COLORS.ink)], 13, 17, 26 / 24),
];
const LINK = line('M52 30v.1M60 30v.1M68 30v.1', 'textColor', 4);

/** Returns a smart speaker in the shape of a tower, with a ring of light. */
const tower = (paint: Paint): Shape[] => [
  line(`${rect(80, 8, 26, 44, 8)}M86 40h14M86 45h14`, paint),
  line('M80 19c6 4 20 4 26 0', paint),
];
/** Returns a smart speaker in the shape of a low dome, with points of light. */
const dome = (paint: Paint): Shape[] => [
  line('M74 40c0-12 8-20 19.5-20s19.5 8 19.5 20a6 6 0 0 1-6 6h-27a6 6 0 0 1-6-6ZM80 52h27', paint),
  fill([84.5, 90.5, 96.5, 102.5].map((x) => circle(x, 32, 2)).join(''), paint),
];

const linked = (app: Outline, speaker: (paint: Paint) => Shape[]) =>
  picture(() => [...appTile(app), LINK, ...speaker('textColor')], 120, 60);

export const TovraAlexa = linked(House, tower);
export const TovraGoogle = linked(House, dome);
export const MarvoAlexa = linked(Fish, tower);
export const MarvoGoogle = linked(Fish, dome);

// Icons for what has caused an entry in a device's history.
export const AlexaHistory = picture(() => place(tower('iconColor'), -32.9, -2.4, 0.48));
export const GoogleHistory = picture(() => place(dome('iconColor'), -37, -7, 0.52));
export const SiriHistory = picture(() => [line(Mic)]);
export const ManualHistory = picture(() => [line(HandFist)]);
export const RoutineHistory = picture(() => [line(CalendarClock)]);
