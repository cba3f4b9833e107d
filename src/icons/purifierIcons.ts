/*
 * Draws the modes, air quality and filters of an air purifier. Several filter icons are built from
 * the same path strings: BODY is the closed outline, DRUM adds the front edge of the lid, and
 * PLEATS are the folds on its side. The small icons stroke them on the grid of 24, and the two
 * large pictures enlarge them six times onto a canvas of 200.
 */
import { CloudSun, Fan, Leaf, MoonStar, PawPrint, Play, Wind } from 'lucide';
import { picture } from './drawing/Drawing';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle, rect } from './drawing/paths';
import { area, fill, line, onDisc, place } from './drawing/shapes';

function fanLevel(level: number) {
  // Centres the row of dots on x = 12. Level 3 starts at 12 − 2 × 2.5 = 7, which gives dots at 7,
  // 12 and 17. Level 5 is the highest whose dots still fit on the grid.
  const left = 12 - (level - 1) * 2.5;
  return picture(() => [
    ...place([line(Fan, 'iconColor', 1.6)], 2.4, -0.8, 0.8),
    ...Array.from({ length: level }, (_, index) => fill(circle(left + index * 5, 21.5, 1.7))),
  ]);
}
export const FanPowerLevel1 = fanLevel(1);
export const FanPowerLevel2 = fanLevel(2);
export const FanPowerLevel3 = fanLevel(3);
/** An "A" inside two circular arrows. */
export const AutomaticMode = picture(() => [
  line('M8.5 16.5L12 7l3.5 9.5M9.7 13.5h4.6'),
  line('M3 12a9 9 0 0 1 15-6.7L20.5 7.5M20.5 3v4.5H16M21 12a9 9 0 0 1-15 6.7L3.5 16.5M3.5 21v-4.5H8'),
]);
export const SleepMode = picture(() => [line(MoonStar)]);
export const PetMode = picture(() => [line(PawPrint)]);

export const AirQualityIcon = picture(() => [line(Wind)]);
export const OutdoorAirQualityIcon = picture(() => [line(CloudSun)]);

const BODY = 'M5 5.5c0-1.4 3.1-2.5 7-2.5s7 1.1 7 2.5v13c0 1.4-3.1 2.5-7 2.5s-7-1.1-7-2.5Z';
const DRUM = `${BODY}M5 5.5c0 1.4 3.1 2.5 7 2.5s7-1.1 7-2.5`;
const PLEATS = 'M9 11.5v6M12 12v6M15 11.5v6';
export const FilterIcon = picture(() => [line(DRUM), line(PLEATS, 'iconColor', 1.5)]);
export const WaterFilterIcon = picture(() => [
  line(DRUM),
  line('M12 11.5c1.5 1.7 2.2 2.7 2.2 3.8a2.2 2.2 0 0 1-4.4 0c0-1.1.7-2.1 2.2-3.8Z', 'iconColor', 1.5),
]);
export const FreshWaterFilterIcon = picture(() => [
  line(DRUM),
  ...place([line(Leaf, 'iconColor', 1.5)], 7.5, 10, 0.4),
]);

/**
 * The box is filled with the card colour, so it has to come before the arrow, which it would
 * otherwise hide.
 */
export const InsertFilterIcon = picture(() => [
  line('M3 14v5a2 2 0 0 0 2 2h14a2 2 0 0 0 2-2v-5'),
  area(rect(7, 2.5, 10, 13, 2), 'cardColor'),
  line('M12 6v6M9.5 9.7L12 12.2l2.5-2.5'),
]);

/**
 * Centred on the canvas of 200: 24 × 6 = 144, plus 28 on either side. The fill comes first, or it
 * would cover the inner half of the outline and the pleats.
 */
const largeDrum = place(
  [fill(BODY, FIXED_COLORS.paper), line(DRUM, FIXED_COLORS.slate), line(PLEATS, FIXED_COLORS.mist)],
  28,
  28,
  6,
);
export const FilterNotFound = picture(
  () => [
    { ...fill(circle(100, 100, 92), FIXED_COLORS.mist), opacity: 0.25 },
    ...place([line(DRUM, FIXED_COLORS.slate, 3.6)], 28, 22, 6),
    fill(circle(142, 146, 30), FIXED_COLORS.red),
    line('M130 134l24 24M154 134l-24 24', FIXED_COLORS.paper, 8),
  ],
  200,
);
/**
 * The green arc is a fixed three quarters of a turn, clockwise from the top (100, 8) to the left
 * (8, 100). It doesn't follow a measured value.
 */
export const AirPuvraFilterUsage = picture(
  () => [
    { ...fill(circle(100, 100, 92), FIXED_COLORS.mist), opacity: 0.25 },
    ...largeDrum,
    line('M100 8a92 92 0 1 1-92 92', FIXED_COLORS.green, 8),
  ],
  200,
);

export const PlayScenario = picture(() => onDisc([area(Play, 'iconColor')], 32, 0.7), 32);
