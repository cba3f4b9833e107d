import type { NamedColour } from './AppConfig';

const colour = (id: number, color: string, de: string, en: string): NamedColour => ({
  id,
  color,
  label: { de, en },
});

/** Colours that the preset tiles offer, in this order. */
export const customColors: NamedColour[] = [
  colour(300, '#FF0000', 'Rot', 'Red'),
  colour(301, '#DC143C', 'Karminrot', 'Crimson'),
  colour(302, '#FA8072', 'Lachs', 'Salmon'),
  colour(303, '#FFA500', 'Orange', 'Orange'),
  colour(304, '#FFD700', 'Gold', 'Gold'),
  colour(305, '#FFFF00', 'Gelb', 'Yellow'),
  colour(306, '#3BA424', 'Grün', 'Green'),
  colour(307, '#00FF00', 'Limette', 'Lime'),
  colour(308, '#40E0D0', 'Türkis', 'Turquoise'),
  colour(309, '#00FFFF', 'Cyan', 'Cyan'),
  colour(310, '#87CEEB', 'Himmelblau', 'Sky Blue'),
  colour(311, '#0000FF', 'Blau', 'Blue'),
  colour(312, '#AF00FF', 'Lila', 'Purple'),
  colour(313, '#EE82EE', 'Violett', 'Violet'),
  colour(314, '#FF00FF', 'Magenta', 'Magenta'),
  colour(315, '#FF69B4', 'Rosa', 'Pink'),
  colour(316, '#BF94E4', 'Lavendel', 'Lavender'),
  colour(317, '#D2691E', 'Schokolade', 'Chocolate'),
  colour(318, '#FFE4E1', 'Neblige Rose', 'Misty rose'),
  colour(319, '#FF6347', 'Tomate', 'Tomato'),
];
