/*
 * Builds the list of lamp and purifier scenes from two compact tables. `builtInScenes` unpacks
 * each row into an `Effect`, lamps first, and passes the command script on as text without parsing
 * it. Two lamp scenes also get a sound from `natureSound`, whose addresses start with the caller's
 * base URL. No state is kept between calls: each one creates new objects and arrays, so editing a
 * returned list changes neither the tables nor a list returned earlier. The ids tie the parts
 * together, with 100 to 142 for lamps and 200 to 205 for purifiers, and have to stay unique across
 * both tables.
 */
import type { Effect } from './cloudData.ts';

/**
 * Each name becomes a property of the finished scene: "rgb_cwww cwww" turns into `rgb_cwww: true`
 * and `cwww: true`, and a family that can't play the scene has no property at all, not `false`.
 * The table holds the names as plain text and the cast below does not check them, so their
 * spelling has to match this type by hand. Two labels appear twice because the families need
 * different scripts: "Night Light" 103 mixes red, green and cold white, while 126, for `cwww`,
 * uses warm white alone.
 */
type Family = 'rgb_cwww' | 'cwww' | 'rgb';

/**
 * Lamp scenes: id, label, the lamp families that can play it, the colours of its tile, and its
 * script of colour steps ("5ch": red, green, blue, cold white, warm white, brightness, fade) and waits.
 */
// biome-ignore format: one scene a row
const LAMP_SCENES: [id: number, label: string, families: string, colors: string, commands: string][] = [
  [100, 'Warm White', 'rgb_cwww cwww', '#FFECD8 #FFA758', '5ch 0 0 0 0 65535 65535 500;p 1000;'],
  [101, 'Daylight', 'rgb_cwww cwww', '#FCF4DD #FFFAF3', '5ch 0 0 0 40631 24903 65535 500;p 1000;'],
  [102, 'Cold White', 'rgb_cwww cwww', '#FFFFFF #B6DAFF', '5ch 0 0 0 65535 0 65535 500;p 1000;'],
  [103, 'Night Light', 'rgb_cwww', '#FFA758 #D75C07', '5ch 9830 3276 0 1310 0 65535 500;p 1000;'],
  [104, 'Relax', 'rgb_cwww', '#FFD9A8 #F2994A', '5ch 26214 6553 0 0 22937 65535 500;p 1000;'],
  [105, 'TV Time', 'rgb_cwww rgb', '#7C93E0 #22306E', '5ch 6553 9830 36044 0 0 65535 500;p 1000;'],
  [106, 'Comfort', 'rgb_cwww', '#FFE6C9 #F7B267', '5ch 13107 3276 0 3276 42597 65535 500;p 1000;'],
  [107, 'Focused', 'rgb_cwww', '#EAFCFF #81DFF0', '5ch 0 0 26214 5000 0 65535 500;p 1000;'],
  [108, 'Fireplace', 'rgb_cwww rgb', '#CD3700 #CD0000 #CD6600', '5ch 32767 0 0 0 1500 65535 500;p 500;5ch 55535 200 0 0 2000 65535 500;p 500;'],
  [109, 'Jazz Club', 'rgb_cwww rgb', '#3B1C6E #8E2D8C #E0883A', '5ch 14906 5140 30840 0 0 65535 6000;p 9000;5ch 35466 7710 31354 0 0 65535 5000;p 8000;5ch 51400 25700 7710 0 0 65535 7000;p 12000;5ch 10280 4112 23130 0 0 65535 6000;p 9000;'],
  [110, 'Romantic', 'rgb_cwww rgb', '#B20C26 #CC1933 #EE6AA7', '5ch 58981 6553 16383 0 0 65535 1000;p 7400;5ch 45874 3276 9830 0 0 65535 4400;p 6600;5ch 52428 6553 13107 0 0 65535 8800;p 15200;5ch 41287 0 0 0 0 65535 4400;p 13200;'],
  [111, 'Gentle', 'rgb_cwww rgb', '#FFD6E0 #FFE8C9 #D9E4FF', '5ch 65535 40606 47288 0 0 65535 8000;p 14000;5ch 65535 50372 35466 0 0 65535 8000;p 14000;5ch 43176 48316 65535 0 0 65535 8000;p 14000;'],
  [112, 'Summer', 'rgb_cwww rgb', '#FFE45C #FF9F45 #5CC8FF', '5ch 65535 51400 7710 0 0 65535 3000;p 8000;5ch 65535 30840 5140 0 0 65535 4000;p 8000;5ch 65535 41120 10280 0 0 65535 3000;p 6000;5ch 10280 43690 65535 0 0 65535 5000;p 10000;'],
  [113, 'Jungle', 'rgb_cwww rgb', '#0F5E2B #3FA34D #C6D84A', '5ch 2570 25700 5140 0 0 65535 5000;p 9000;5ch 7710 38550 10280 0 0 65535 6000;p 11000;5ch 35980 43690 5140 0 0 65535 4000;p 7000;5ch 2570 20560 10280 0 0 65535 6000;p 12000;'],
  [114, 'Ocean', 'rgb_cwww rgb', '#0B4F8A #1FA2C8 #9BE7E3', '5ch 2570 15420 46260 0 0 65535 7000;p 9000;5ch 2570 33410 51400 0 0 65535 6000;p 8000;5ch 5140 48830 46260 0 0 65535 5000;p 6500;5ch 2570 20560 41120 0 0 65535 8000;p 10500;'],
  [115, 'Fall', 'rgb_cwww rgb', '#8C2F1B #D9661F #E8B23A', '5ch 46260 12850 0 0 0 65535 6000;p 12000;5ch 56540 25700 0 0 0 65535 7000;p 13000;5ch 51400 35980 2570 0 0 65535 6000;p 11000;5ch 35980 7710 0 0 0 65535 8000;p 15000;'],
  [116, 'Sunset', 'rgb_cwww rgb', '#FFB347 #F0553C #5B2A86', '5ch 65535 38550 2570 0 0 65535 12000;p 20000;5ch 65535 20560 2570 0 0 65535 14000;p 24000;5ch 51400 7710 15420 0 0 65535 18000;p 30000;5ch 20560 5140 33410 0 0 65535 26000;p 56000;'],
  [117, 'Party', 'rgb_cwww rgb', '#FF0000 #0000FF #00FF00', '5ch 55704 0 0 0 0 65535 132;p 550;5ch 0 55704 0 0 0 65535 132;p 550;5ch 0 0 55704 0 0 65535 132;p 550;5ch 28180 0 27524 0 0 65535 132;p 272;5ch 0 28180 27524 0 0 65535 132;p 272;'],
  [118, 'Spring', 'rgb_cwww rgb', '#B8E986 #FFC4DD #FFF3A3', '5ch 30840 56540 12850 0 0 65535 5000;p 9000;5ch 65535 33410 46260 0 0 65535 5000;p 9000;5ch 65535 56540 20560 0 0 65535 5000;p 9000;5ch 38550 59110 23130 0 0 65535 4000;p 7000;'],
  [119, 'Forest', 'rgb_cwww rgb', '#16401F #2F7D3B #8FB56A', '5ch 2570 20560 2570 0 0 65535 9000;p 16000;5ch 10280 30840 5140 0 0 65535 10000;p 18000;5ch 23130 35980 10280 0 0 65535 8000;p 14000;'],
  [120, 'Deep Sea', 'rgb_cwww rgb', '#02102E #073B75 #0F7C8A', '5ch 0 5140 28270 0 0 65535 11000;p 19000;5ch 0 15420 38550 0 0 65535 12000;p 21000;5ch 0 28270 30840 0 0 65535 9000;p 15000;5ch 0 2570 20560 0 0 65535 13000;p 24000;'],
  [121, 'Tropical', 'rgb_cwww rgb', '#00C2A8 #FF5E8A #FFB52E', '5ch 0 51400 38550 0 0 65535 3000;p 6000;5ch 65535 10280 25700 0 0 65535 3500;p 6500;5ch 65535 38550 0 0 0 65535 3000;p 6000;5ch 0 38550 56540 0 0 65535 500;p 840;'],
  [122, 'Magic Mood', 'rgb_cwww rgb', '#FF6AD0 #8BFFC7 #96A0FF', '5ch 65535 27242 53456 0 0 35535 2400;p 1180;5ch 30326 33924 65535 0 0 35535 2200;p 1110;5ch 65535 21331 21331 0 0 35535 2800;p 1200;5ch 35723 55535 31143 0 0 35535 2800;p 1200;5ch 38550 41120 65535 0 0 35535 2400;p 1040;5ch 65535 61423 29041 0 0 35535 2400;p 1000;'],
  [123, 'Mystic Mountain', 'rgb_cwww rgb', '#5F4B9B #A58BD3 #7FD1C7', '5ch 23130 15420 48830 0 0 35535 2600;p 1200;5ch 38550 25700 56540 0 0 35535 2200;p 1100;5ch 17990 48830 46260 0 0 35535 2400;p 1150;5ch 15420 23130 51400 0 0 35535 2800;p 1200;'],
  [124, 'Cotton Candy', 'rgb_cwww rgb', '#FFB7DE #B9D9FF #E3C4FF', '5ch 65535 30840 48830 0 0 35535 1800;p 960;5ch 30840 48830 65535 0 0 35535 1600;p 920;5ch 48830 33410 65535 0 0 35535 2000;p 1000;5ch 65535 39835 53970 0 0 35535 1200;p 910;'],
  [125, 'Ice Cream', 'rgb_cwww rgb', '#FFF0C9 #FFB3BA #BDECCF #8A5A44', '5ch 65535 56540 35980 0 0 35535 2000;p 1050;5ch 65535 30840 35980 0 0 35535 2200;p 1100;5ch 33410 59110 43690 0 0 35535 2000;p 1050;5ch 46260 23130 10280 0 0 35535 2400;p 1200;'],
  [126, 'Night Light', 'cwww', '#FFA758 #D75C07', '5ch 0 0 0 0 7535 65535 500;p 1000;'],
  [127, 'Focused', 'rgb', '#EAFCFF #81DFF0', '5ch 33153 57311 61680 0 0 65535 500;p 1000;'],
  [128, 'Game Mode', 'rgb_cwww rgb', '#7A00FF #00E5FF #FF0055', '5ch 30840 0 65535 0 0 65535 1000;p 3000;5ch 0 51400 65535 0 0 65535 1000;p 3000;5ch 65535 0 20560 0 0 65535 1000;p 3000;5ch 0 65535 30840 0 0 65535 1000;p 3000;'],
  [129, 'High Jinks', 'rgb_cwww rgb', '#FFD500 #FF3D7F #00C8FF #7DFF5A', '5ch 65535 51400 0 0 0 65535 135;p 900;5ch 65535 7710 28270 0 0 65535 135;p 600;5ch 0 46260 65535 0 0 65535 135;p 900;5ch 25700 65535 12850 0 0 65535 135;p 600;5ch 65535 25700 0 0 0 65535 135;p 1200;'],
  [130, 'Chemical', 'rgb_cwww rgb', '#C6FF00 #00FF85 #00B3FF', '5ch 48830 65535 0 0 0 65535 100;p 700;5ch 0 65535 28270 0 0 65535 100;p 500;5ch 0 38550 65535 0 0 65535 100;p 700;5ch 30840 65535 0 0 0 65535 100;p 2000;'],
  [131, 'Anime', 'rgb_cwww rgb', '#FF4FA3 #6C5CFF #35E0FF', '5ch 65535 15420 38550 0 0 65535 80;p 450;5ch 23130 17990 65535 0 0 65535 80;p 450;5ch 7710 53970 65535 0 0 65535 80;p 450;5ch 65535 65535 65535 0 0 65535 80;p 120;5ch 65535 30840 51400 0 0 65535 80;p 900;'],
  [132, 'Vigor', 'rgb_cwww rgb', '#FF0000 #FF7800 #FFE600 #00FF00 #00FFC8 #0064FF #7800FF #FF00B4', '5ch 65535 10280 10280 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;5ch 65535 30840 10280 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;5ch 65535 59110 10280 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;5ch 10280 65535 10280 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;5ch 10280 65535 51400 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;5ch 10280 25700 65535 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;5ch 30840 10280 65535 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;5ch 65535 10280 46260 0 0 65535 25;p 450;5ch 257 257 257 0 0 65535 25;p 50;'],
  [133, 'Hands Up!', 'rgb_cwww rgb', '#FFFFFF #FF2D55 #2D7BFF', '5ch 65535 65535 65535 0 0 65535 25;p 300;5ch 257 257 257 0 0 65535 25;p 50;5ch 65535 7710 17990 0 0 65535 25;p 300;5ch 257 257 257 0 0 65535 25;p 50;5ch 65535 65535 65535 0 0 65535 25;p 300;5ch 257 257 257 0 0 65535 25;p 50;5ch 7710 28270 65535 0 0 65535 25;p 300;5ch 257 257 257 0 0 65535 25;p 50;'],
  [134, 'Rythm', 'rgb_cwww rgb', '#FF006E #8338EC #3A86FF', '5ch 65535 0 25700 0 0 65535 55;p 420;5ch 257 257 257 0 0 65535 55;p 65;5ch 30840 10280 59110 0 0 65535 55;p 420;5ch 257 257 257 0 0 65535 55;p 65;5ch 10280 30840 65535 0 0 65535 55;p 420;5ch 257 257 257 0 0 65535 55;p 65;'],
  [135, 'Continental', 'rgb_cwww rgb', '#0A3D91 #FFD400 #E10600', '5ch 2570 15420 38550 0 0 65535 25;p 800;5ch 257 257 257 0 0 65535 25;p 50;5ch 65535 51400 0 0 0 65535 25;p 800;5ch 257 257 257 0 0 65535 25;p 50;5ch 59110 2570 0 0 0 65535 25;p 800;5ch 257 257 257 0 0 65535 25;p 50;5ch 65535 65535 65535 0 0 65535 25;p 800;5ch 257 257 257 0 0 65535 25;p 50;'],
  [136, 'Good morning', 'rgb_cwww', '#00000a #1e128d #6c6559 #ffedc8', '5ch 0 0 2570 0 0 65535 0;p 60000;5ch 7710 4626 36237 0 0 65535 600000;p 540000;5ch 0 0 0 7864 7864 65535 1200000;p 1200000;5ch 0 0 0 15728 32768 65535 1800000;p 1800000;'],
  [137, 'Good evening', 'rgb_cwww', '#ffedc8 #ffb25e #d9541e #5a1a3c', '5ch 0 0 0 9830 39321 65535 0;p 60000;5ch 0 0 0 0 32767 65535 600000;p 840000;5ch 45874 13107 0 0 9830 65535 1200000;p 1200000;5ch 23130 5140 7710 0 0 65535 1500000;p 1500000;'],
  [138, 'Good night', 'rgb_cwww', '#ffb25e #b5451b #3a0d12 #050102', '5ch 0 0 0 0 19660 65535 0;p 60000;5ch 39321 9830 0 0 3276 65535 900000;p 840000;5ch 19660 2570 0 0 0 65535 1200000;p 1200000;5ch 1285 0 0 0 0 65535 1500000;p 1500000;'],
  [139, 'Yoga', 'rgb_cwww', '#ffe1b3 #c9a7eb #8fd3c8', '5ch 0 0 0 3276 22937 65535 0;p 60000;5ch 38550 25700 51400 0 0 65535 600000;p 1140000;5ch 25700 46260 41120 0 0 65535 600000;p 1200000;5ch 0 0 0 0 26214 65535 600000;p 1200000;'],
  [140, 'Pomodoro', 'rgb_cwww', '#ffffff #5fd38d', '5ch 0 0 0 45874 19660 65535 1000;p 1500000;5ch 0 39321 6553 0 0 65535 1000;p 300000;5ch 0 0 0 45874 19660 65535 1000;p 1500000;5ch 0 39321 6553 0 0 65535 1000;p 300000;5ch 0 0 0 45874 19660 65535 1000;p 1500000;5ch 0 39321 6553 0 0 65535 1000;p 300000;5ch 0 0 0 45874 19660 65535 1000;p 1500000;5ch 0 39321 6553 0 0 65535 1000;p 900000;'],
  [141, 'Pomodoro short', 'rgb_cwww', '#ffffff #5fd38d', '5ch 0 0 0 45874 19660 65535 1000;p 1500000;5ch 0 39321 6553 0 0 65535 1000;p 300000;'],
  [142, 'Sunrise', 'rgb_cwww cwww', '#050403 #1a160f #4d422d #f7dca6 #ffe3ab', '5ch 0 0 0 0 655 65535 1000;p 1000;5ch 0 0 0 0 3277 65535 600000;p 600000;5ch 0 0 0 0 9830 65535 600000;p 600000;5ch 0 0 0 6554 31181 65535 600000;p 600000;5ch 0 0 0 6554 58982 65535 0;p 43200000;'],
];

/** Purifier scenes: the label is the key of a text; the duration is in minutes. */
// biome-ignore format: one scene a row
const PURIFIER_SCENES: [id: number, label: string, icon: string, duration: number, commands: string][] = [
  [200, 'good_morning', 'scene_wakeup', 10, 'rm 7 10;p 600000;'],
  [201, 'smoking', 'scene_smoking', 10, 'rm 7 7;p 420000;rm 3 3;p 180000;'],
  [202, 'meeting', 'scene_meeting', 45, 'rm 6 45;p 2700000;'],
  [203, 'home_way', 'scene_gohome', 60, 'rm 7 10;p 600000;rm 3 50;p 3000000;'],
  [204, 'baby', 'scene_motherbaby', 60, 'rm 6 60;p 3600000;'],
  [205, 'deodorizing', 'scene_smell', 15, 'rm 7 10;p 600000;rm 3 5;p 300000;'],
];

/**
 * Returns the object that a lamp scene carries as `sound`. The `id` is the sound's own number,
 * such as 8 for the fire, and not the id of the scene, which is the key in `sounds`. German comes
 * before English, and since both are strings, the compiler does not notice swapped arguments. Each
 * text serves as title and as description, so a longer description would need parameters of its
 * own.
 */
const natureSound = (
  cloudUrl: string,
  id: number,
  de: string,
  en: string,
  files: [string, string, string],
) => {
  // The tuple type fixes the number of names but not their order, which is the sound, the picture,
  // and then the picture for `thumbnailURLDark`. They come without folder or extension, as both
  // are added below. For the fire, `sound` is "fire_crackling", `picture` is "fire" and
  // `pictureDark` is "fire_night".
  const [sound, picture, pictureDark] = files;
  // The slash after the base URL is added here, so `cloudUrl` has to come without one at its end,
  // or the address would contain two in a row. The result is a complete address that becomes part
  // of the scene, so a scene that was built with one base URL does not follow a later change of
  // it.
  const folder = `${cloudUrl}/assets/naturesound`;
  // For the calm sea, the paths below the folder are "sounds/calm_sea.mp3",
  // "artwork/ocean_day.png" and "artwork/ocean_night.png". The property names are not checked
  // against a type: `sounds` only asks for an object, and `Effect` accepts further fields as
  // `unknown`. Renaming one therefore compiles, even if a reader of the scene still expects the
  // old name.
  return {
    id,
    title: { de, en },
    description: { de, en },
    soundURL: `${folder}/sounds/${sound}.mp3`,
    thumbnailURL: `${folder}/artwork/${picture}.png`,
    thumbnailURLDark: `${folder}/artwork/${pictureDark}.png`,
  };
};

/** What every new account starts with; from then on the list is the user's own. */
export function builtInScenes(cloudUrl: string): Effect[] {
  // The keys are ids from `LAMP_SCENES`: 108 is "Fireplace" and 114 is "Ocean". When a scene gets
  // another id, its key has to change as well, because a key without a matching row is ignored
  // without an error. The record is built inside the function, as its addresses depend on
  // `cloudUrl`.
  const sounds: Record<number, object> = {
    108: natureSound(cloudUrl, 8, 'Kaminfeuer', 'Fire Crackling', ['fire_crackling', 'fire', 'fire_night']),
    114: natureSound(cloudUrl, 13, 'Ruhige See', 'The CalmSea Waves', [
      'calm_sea',
      'ocean_day',
      'ocean_night',
    ]),
  };
  // Spreading `undefined` adds nothing, so scenes without an entry in `sounds` have no `sound`
  // property. Purifier scenes share one white tile colour and carry `air_purifier` in place of the
  // lamp families. Their `duration` has to agree with the script, whose waits are in milliseconds:
  // "home_way" waits 600000 and then 3000000, together 3600000, which is its 60 minutes. The
  // second number of each "rm" step is the wait after it in minutes, here 10 and 50. Nothing
  // computes one from the other, so a new length means changing all of these in the row.
  return [
    ...LAMP_SCENES.map(([id, label, families, colors, commands]) => ({
      id,
      label,
      colors: colors.split(' '),
      commands,
      ...Object.fromEntries(families.split(' ').map((family) => [family as Family, true])),
      ...(sounds[id] && { sound: sounds[id] }),
    })),
    ...PURIFIER_SCENES.map(([id, label, icon, duration, commands]) => ({
      id,
      label,
      colors: ['#ffffff'],
      commands,
      air_purifier: true,
      duration,
      icon,
    })),
  ];
}
