/*
 * Draws the rooms that a user can choose, in two layers: areas in the fill colour below, and lines
 * in the icon colour above. An icon made by symbol takes both layers from one Lucide icon and
 * names the filled nodes by index. The others pass their two outlines to room, as path data, as
 * Lucide nodes or as a mix joined by toPathData. The areas repeat coordinates of the lines, so a
 * change to one layer usually needs the same change in the other.
 */
import {
  Armchair,
  Baby,
  Balcony as BalconySymbol,
  Bath,
  BedDouble,
  BookOpen,
  CookingPot,
  DoorClosed,
  Dumbbell,
  EighthNotes,
  Flower2,
  Gamepad2,
  House,
  type IconNode,
  LampDesk,
  Monitor,
  Palette,
  Parasol,
  Road,
  RockingChair,
  ShelvingUnit,
  Sofa,
  StairsArrowDownLeft,
  StairsArrowUpRight,
  Toilet as ToiletSymbol,
  ToyBrick,
  Tv as TvSymbol,
  Utensils,
  Warehouse,
  WashingMachine,
} from 'lucide';
import { picture } from './drawing/Drawing';
import { circle, type Outline, rect, toPathData } from './drawing/paths';
import { fill, line, place } from './drawing/shapes';

/**
 * Creates a room icon from lines over filled areas, which are drawn on a grid of 24 by 24. The lines are a little
 * thinner than in other icons, because tiles show room icons enlarged.
 */
/* @__NO_SIDE_EFFECTS__ */
const room = (draw: () => readonly [lines: Outline, areas: Outline]) =>
  picture(() => {
    // The lines come first in the pair but are painted last, so that they cover the edges of the
    // areas.
    const [lines, areas] = draw();
    // Enlarges the grid to 24 × 1.2 = 28.8 and adds a margin of 1.6 on either side, which makes
    // 32.
    return place([fill(areas, 'iconFillColor'), line(lines, 'iconColor', 1.75)], 1.6, 1.6, 1.2);
  }, 32);

/** Creates a room icon from a Lucide icon, and fills its nodes at the given indexes. */
/* @__NO_SIDE_EFFECTS__ */
const symbol = (nodes: IconNode, ...filled: number[]) =>
  room(() => [nodes, filled.map((index) => nodes[index]!)]);

const HOUSE = 'M3 10.5L12 3l9 7.5V20a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1Z';
/**
 * A closed outline for filling, with steps 5 wide and 5 high. The icons that use it draw the
 * treads with a Lucide symbol and add the back and the floor as lines.
 */
const STEPS = 'M2 21h5v-5h5v-5h5V6h5v15Z';
/**
 * Left open, unlike STEPS, because Staircase uses it twice: as a line, and closed by "V21H2Z" as
 * the area below the steps.
 */
const STAIRS = 'M2 21h5v-4.5h5V12h5V7.5h5';

export const Attic = room(() => ['M2 20L12 5l10 15ZM16.5 11.5V5.5h3V16M9.5 20v-6h5v6', rect(9.5, 14, 5, 6)]);
/**
 * The index counts the nodes of the Lucide icon from 0. If an update of the library redraws the
 * icon or reorders its nodes, another part may be filled, so check the icons with indexes after
 * updating.
 */
export const Balcony = symbol(BalconySymbol, 2);
export const Bathroom = room(() => [Bath, 'M4 12h16v5a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2Z']);
export const Bbq = room(() => [
  'M4 11h16a8 7 0 0 1-16 0ZM8.5 17.5L6 22M15.5 17.5L18 22M8 7.5c-1-1.5 1-2.5 0-4.5M12 7.5c-1-1.5 1-2.5 0-4.5M16 7.5c-1-1.5 1-2.5 0-4.5',
  'M4 11h16a8 7 0 0 1-16 0Z',
]);
export const Bedroom = room(() => [BedDouble, 'M2 18v-6a2 2 0 0 1 2-2h16a2 2 0 0 1 2 2v6Z']);
export const Carport = room(() => [
  'M2 6.5L12 3l10 3.5M4 6V21M20 6V21M7.5 16l1.3-3.3a1 1 0 0 1 .9-.7h4.6a1 1 0 0 1 .9.7L16.5 16M7.5 16h9v3.5h-9ZM8.5 19.5V21M15.5 19.5V21',
  rect(7.5, 16, 9, 3.5),
]);
export const Closet = room(() => [
  `${rect(4, 2, 16, 18, 1.5)}M4 14h16M12 2v12M9 8v1.5M15 8v1.5M6.5 20v2M17.5 20v2`,
  rect(4, 14, 16, 6, 1),
]);
export const Computer = symbol(Monitor, 0);
/** The floor plan of a room with an open door. */
export const Default = room(() => [
  'M13 21H4a1 1 0 0 1-1-1V4a1 1 0 0 1 1-1h16a1 1 0 0 1 1 1v17a8 8 0 0 0-8-8v8',
  'M13 21H3V3h18v18a8 8 0 0 0-8-8Z',
]);
export const DiningRoom = symbol(Utensils, 2);
export const Downstairs = room(() => [`${toPathData(StairsArrowDownLeft)}M22 6v15H6`, STEPS]);
/**
 * toPathData expects a list of nodes, so a single node is wrapped in an array before more path
 * data is appended.
 */
export const Driveway = room(() => [Road, `${toPathData([Road[3]!])}${rect(10, 3, 4, 18)}`]);
export const Frontdoor = room(() => [DoorClosed, `${toPathData([DoorClosed[0]!])}${circle(9, 12, 2.2)}`]);
export const Game = room(() => [
  Gamepad2,
  `${toPathData([Gamepad2[4]!])}${circle(8, 11, 3.2)}${circle(16.5, 11, 3.2)}`,
]);
export const Garage = room(() => [Warehouse, 'M6 13h12v4H6Z']);
export const Garden = symbol(Flower2, 1, 3, 4);
export const Gym = symbol(Dumbbell, 0, 3);
/** A coat stand next to a mirror. */
export const Hallway = room(() => [
  `M7 5v17M4 22h6M3 7.5c0 2 4 2 4 4M11 7.5c0 2-4 2-4 4${circle(7, 3.5, 1.5)}${rect(14, 4, 7, 14, 3.5)}`,
  rect(14, 4, 7, 14, 3.5),
]);
export const Home = symbol(House, 1, 0);
export const KidsRoom = symbol(ToyBrick, 0);
export const Kitchen = room(() => [CookingPot, 'M4 12h16v8a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2Z']);
/**
 * Keeps only the first four nodes of the symbol and draws a wave in place of the rest. The area
 * follows the same wave from x = 7 to 17 and returns along the lower half of a circle with radius
 * 5, so the drum looks half full.
 */
export const Laundry = room(() => [
  `${toPathData(WashingMachine.slice(0, 4))}M7 13c1.7-1.4 3.3-1.4 5 0s3.3 1.4 5 0`,
  'M7 13c1.7-1.4 3.3-1.4 5 0s3.3 1.4 5 0a5 5 0 0 1-10 0Z',
]);
export const LivingRoom = symbol(Sofa, 1);
export const Lounge = symbol(Armchair, 1);
export const Music = symbol(EighthNotes, 1, 2);
export const Nursery = room(() => [Baby, `${circle(7.6, 15, 1.6)}${circle(16.4, 15, 1.6)}`]);
export const Office = symbol(LampDesk, 0, 2);
/**
 * Four waves, each 4.5 wide, lead from x = 3 to 21. Pool uses the string for both layers, so the
 * outline always matches its fill.
 */
const WATER =
  'M3 14c1.5-1.3 3-1.3 4.5 0s3 1.3 4.5 0 3-1.3 4.5 0 3 1.3 4.5 0v5a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2Z';
export const Pool = room(() => [
  `M10.5 3A2 2 0 0 0 8.5 5v8M17.5 3a2 2 0 0 0-2 2v8M8.5 6h7M8.5 10h7${WATER}`,
  WATER,
]);
const CUSHION = 'M9.5 13v-2.5A1.5 1.5 0 0 1 11 9h5a1.5 1.5 0 0 1 1.5 1.5V13Z';
export const Porch = room(() => [`${toPathData(RockingChair)}${CUSHION}`, CUSHION]);
export const Reading = room(() => [
  BookOpen,
  'M12 5v16a5 5 0 0 0-4-2H4a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h4a5 5 0 0 1 4 2Z',
]);
export const Staircase = room(() => [`${STAIRS}M4 13.5L17 2M22 7.5V21H7`, `${STAIRS}V21H2Z`]);
export const Storage = symbol(ShelvingUnit, 0, 1);
/**
 * Fills the first node as it is and replaces the others by circles with a radius of 1.9. The r has
 * to follow the spread, or the node's own radius would win.
 */
export const Studio = room(() => [
  Palette,
  [Palette[0]!, ...Palette.slice(1).map(([, at]): IconNode[number] => ['circle', { ...at, r: 1.9 }])],
]);
export const Terrace = symbol(Parasol, 1);
export const Toilet = room(() => [
  `${toPathData(ToiletSymbol)}M3 12h4`,
  'M3 12h17a1 1 0 0 1 1 1 5 5 0 0 1-5 5h-1l2 4H5l2-4h1a5 5 0 0 1-5-5Z',
]);
/**
 * The area is the part of HOUSE above the ceiling at y = 14, so its roof has to repeat the corners
 * (3, 10.5), (12, 3) and (21, 10.5).
 */
export const Topfloor = room(() => [`${HOUSE}M3 14h18M10 21v-4h4v4`, 'M3 14v-3.5L12 3l9 7.5V14Z']);
export const Tv = symbol(TvSymbol, 1);
export const Upstairs = room(() => [`${toPathData(StairsArrowUpRight)}M22 6v15H6`, STEPS]);
