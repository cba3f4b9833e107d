import { appConfigDefaults } from '../environment';
import type { NatureSound } from './AppConfig';

const folder = `${appConfigDefaults.configBaseURL}/naturesound`;

function sound(id: number, en: string, de: string, file: string, day: string, night: string): NatureSound {
  const title = { en, de };
  return {
    id,
    title,
    description: title,
    soundURL: `${folder}/sounds/${file}.mp3`,
    thumbnailURL: `${folder}/artwork/${day}.png`,
    thumbnailURLDark: `${folder}/artwork/${night}.png`,
  };
}

/** The default sounds, in the order of the picker. */
export const natureSounds: NatureSound[] = [
  sound(12, 'Winter', 'Wintersturm', 'winter', 'winter', 'winter_night'),
  sound(11, 'Wind Birds', 'Vogelgezwitscher', 'wind_birds', 'wind_birds', 'wind_birds_night'),
  sound(10, 'Water', 'Bachlauf', 'water', 'water', 'water_night'),
  sound(9, 'Birds & Sea', 'Strandspaziergang', 'birds_sea', 'birds_sea', 'birds_sea_night'),
  sound(8, 'Fire Crackling', 'Kaminfeuer', 'fire_crackling', 'fire', 'fire_night'),
  sound(7, 'Forest Ambience', 'Waldspaziergang', 'forest_birds', 'forest_birds', 'forest_birds_night'),
  {
    ...sound(5, 'Steps on Leaves', 'Herbstlaub', 'leaves', 'leaves', 'leaves_night'),
    description: { en: 'Footsteps on Leaves', de: 'Herbstlaub' },
  },
  sound(13, 'The CalmSea Waves', 'Ruhige See', 'calm_sea', 'ocean_day', 'ocean_night'),
  sound(1, 'Rain Thunder', 'Sommergewitter', 'rain', 'rain', 'rain_night'),
  sound(4, 'Purring', 'Schnurren', 'purring', 'purring', 'purring_night'),
];
