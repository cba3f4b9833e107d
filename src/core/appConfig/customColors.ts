import type { NamedColor } from './AppConfig';

const named = (id: number, color: string, de: string, en: string): NamedColor => ({
  id,
  color,
  label: { de, en },
});

/** The colours of the preset tiles, in this order. */
export const customColors: NamedColor[] = [
  named(300, '#FF0000', 'Rot', 'Red'),
  named(301, '#DC143C', 'Karminrot', 'Crimson'),
  named(302, '#FA8072', 'Lachs', 'Salmon'),
  named(303, '#FFA500', 'Orange', 'Orange'),
  named(304, '#FFD700', 'Gold', 'Gold'),
  named(305, '#FFFF00', 'Gelb', 'Yellow'),
  named(306, '#3BA424', 'Grün', 'Green'),
  named(307, '#00FF00', 'Limette', 'Lime'),
  named(308, '#40E0D0', 'Türkis', 'Turquoise'),
  named(309, '#00FFFF', 'Cyan', 'Cyan'),
  named(310, '#87CEEB', 'Himmelblau', 'Sky Blue'),
  named(311, '#0000FF', 'Blau', 'Blue'),
  named(312, '#AF00FF', 'Lila', 'Purple'),
  named(313, '#EE82EE', 'Violett', 'Violet'),
  named(314, '#FF00FF', 'Magenta', 'Magenta'),
  named(315, '#FF69B4', 'Rosa', 'Pink'),
  named(316, '#BF94E4', 'Lavendel', 'Lavender'),
  named(317, '#D2691E', 'Schokolade', 'Chocolate'),
  named(318, '#FFE4E1', 'Neblige Rose', 'Misty rose'),
  named(319, '#FF6347', 'Tomate', 'Tomato'),
];
