import { fireplace, sleepingCat } from './interiors.ts';
import * as landscapes from './landscapes.ts';

/**
 * A scene for each nature sound, with the file names of its pictures by day and by night. The sound's name is shown on
 * the bottom quarter.
 */
export const soundPictures: [scene: landscapes.Landscape, day: string, night: string][] = [
  [landscapes.winter, 'winter', 'winter_night'],
  [landscapes.windyMeadow, 'wind_birds', 'wind_birds_night'],
  [landscapes.brook, 'water', 'water_night'],
  [landscapes.beach, 'birds_sea', 'birds_sea_night'],
  [fireplace, 'fire', 'fire_night'],
  [landscapes.forest, 'forest_birds', 'forest_birds_night'],
  [landscapes.autumn, 'leaves', 'leaves_night'],
  [landscapes.ocean, 'ocean_day', 'ocean_night'],
  [landscapes.thunderstorm, 'rain', 'rain_night'],
  [sleepingCat, 'purring', 'purring_night'],
];
