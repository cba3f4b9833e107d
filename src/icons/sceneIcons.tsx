/*
 * Turns ready-made outlines into icon components for scenes. Unlike the icons built with picture,
 * these are single filled paths, looked up by id in scenePaths and drawn on a grid of 32 by 32.
 * The lookup runs once per icon when the module loads, and rendering only applies the size and the
 * colour.
 */
import { Path } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import type { IconProps } from './IconProps';
import { scenePaths } from './outlines.generated';

/* @__NO_SIDE_EFFECTS__ */
function scene(id: string) {
  // The id has to match a key of scenePaths exactly.
  const d = scenePaths.get(id);
  // The path keeps its coordinates and is scaled to the canvas: a size of 48 gives 48 / 32 = 1.5.
  return ({ size = 32, iconColor, ...rest }: IconProps) => (
    <Canvas width={size} height={size} {...rest}>
      <Path d={d} fill={iconColor} transform={`scale(${size / 32})`} />
    </Canvas>
  );
}

export const Air = scene('scene_air');
export const Bed = scene('scene_bed');
export const Car = scene('scene_car');
export const Clean = scene('scene_clean');
export const Clothing = scene('scene_clothing');
export const Cold = scene('scene_cold');
export const Cooking = scene('scene_cooking');
export const Door = scene('scene_door');
export const Family = scene('scene_family');
export const Fan = scene('scene_fan');
export const Fire = scene('scene_fire');
export const Fireplace = scene('scene_fireplace');
export const Focus = scene('scene_focus');
/**
 * The longer name avoids a clash with Garage from the room icons, since the index exports both
 * modules with "export *". The same goes for the garden and laundry scenes.
 */
export const GarageSceneIcon = scene('scene_garage');
export const GardenSceneIcon = scene('scene_garden');
export const Gohome = scene('scene_gohome');
export const LampSceneIcon = scene('scene_lamp');
export const LaundrySceneIcon = scene('scene_laundry');
export const Med = scene('scene_med');
export const Meeting = scene('scene_meeting');
export const Motherbaby = scene('scene_motherbaby');
export const Nature = scene('scene_nature');
export const Night = scene('scene_night');
export const Outside = scene('scene_outside');
export const Pc = scene('scene_pc');
export const Pet = scene('scene_pet');
export const Play = scene('scene_play');
export const Quick = scene('scene_quick');
export const Shop = scene('scene_shop');
export const Shower = scene('scene_shower');
export const Sink = scene('scene_sink');
export const Smell = scene('scene_smell');
export const Smoking = scene('scene_smoking');
export const Sport = scene('scene_sport');
export const Star = scene('scene_star');
export const UserIcon = scene('scene_user');
export const Wakeup = scene('scene_wakeup');
export const Wash = scene('scene_wash');
export const Work = scene('scene_work');
