/*
 * Defines icons for aquariums, water fountains and ratings, by combining lucide symbols with
 * hand-drawn paths.
 */
import { CircleCheck, Droplet, House, ScanQrCode, Smartphone, Star, TimerReset, Trophy } from 'lucide';
import { picture } from './drawing/Drawing';
import { DEVICE_GRID, fountain } from './drawing/deviceShapes';
import { area, fill, line, place } from './drawing/shapes';

export const IntervalIcon = picture(() => [line(TimerReset)]);
export const SelectedPresetCheck = picture(() => [line(CircleCheck)]);
const SMALL_FISH = fill('M3.5 3.5L5 5C7 2.5 10 2.5 11 6 10 9.5 7 9.5 5 7L3.5 8.5Z');
export const MarvoAppHistory = picture(() => [line(Smartphone), ...place([SMALL_FISH], 6, 4.5)]);
/**
 * Takes just the second element of lucide's House, the walls and roof, and leaves out the door to
 * make room for the fish. The index depends on the order of elements in lucide.
 */
export const MyMarvoHomeScreenIcon = picture(() => [line([House[1]!]), ...place([SMALL_FISH], 6, 8.5)]);

export const WaterFountainNoConnection = picture(() => fountain(), DEVICE_GRID, DEVICE_GRID, {
  symbol: 'offline',
  paint: 'iconColor',
});
export const WaterFountainUpdateIcon = picture(() => fountain(), DEVICE_GRID, DEVICE_GRID, {
  symbol: 'update',
  paint: 'iconColor',
});
/**
 * Scaled by 0.58, the droplet is about 14 units wide, so starting at x = 13 centres it over the
 * basin, whose middle is at 20.
 */
export const WaterFountainWaterFilter = picture(
  () => [
    line(
      'M5 22c0-3 6.7-5 15-5s15 2 15 5v8c0 3-6.7 5-15 5s-15-2-15-5ZM5 22c0 3 6.7 5 15 5s15-2 15-5M13 31v.1M20 32v.1M27 31v.1',
    ),
    ...place([line(Droplet)], 13, 0.5, 0.58),
  ],
  DEVICE_GRID,
);
export const WaterFountainFilterQrCodeManualInput = picture(
  () => [
    ...place([line(ScanQrCode)], 8, 1, 1),
    line(
      'M4 29h32a2 2 0 0 1 2 2v5a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2v-5a2 2 0 0 1 2-2ZM8 33.5h.1M14 33.5h.1M20 33.5h.1M26 32v3',
    ),
  ],
  DEVICE_GRID,
);

export const StarRating = picture(() => [area(Star, 'iconColor')]);
/**
 * The fill covers only the cup; handles and foot remain outlines.
 */
export const TrophyRating = picture(() => [
  line(Trophy),
  fill('M7 3h10v6a5 5 0 0 1-10 0Z', 'iconColor', 0.35),
]);
