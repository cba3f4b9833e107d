import type { TemperaturePreset } from './AppConfig';

/**
 * `g95` presets are offered for the vintage lamp, `other` ones for every other lamp. The app doesn't compare `kelvin`
 * with a lamp's range of whites, because the cloud can serve other presets, and marks them for the lamps they suit.
 */
export const customTemperatures: TemperaturePreset[] = [
  { id: 500, kelvin: 6500, label: { de: 'Tageslicht', en: 'Daylight' }, other: true },
  { id: 501, kelvin: 5000, label: { de: 'Lebendig', en: 'Vibrant' }, g95: true, other: true },
  { id: 502, kelvin: 4000, label: { de: 'Präzise', en: 'Precise' }, g95: true, other: true },
  { id: 503, kelvin: 3500, label: { de: 'Freundlich', en: 'Friendly' }, g95: true, other: true },
  { id: 504, kelvin: 3000, label: { de: 'Neutral', en: 'Calm' }, g95: true, other: true },
  { id: 505, kelvin: 2700, label: { de: 'Gold', en: 'Ambient' }, g95: true, other: true },
  { id: 506, kelvin: 2000, label: { de: 'Warm', en: 'Warm' }, g95: true },
];
