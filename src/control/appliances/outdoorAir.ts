import { z } from 'zod';
import { roundTo } from '#/core/numbers';

/** Numbers come as such or as text. */
const number = z.preprocess((value) => Number.parseFloat(String(value)), z.number());

const pollutant = z
  .object({ measure_value: number, unit: z.string().catch('') })
  .transform(({ measure_value, unit }) => ({ value: roundTo(measure_value, 1), unit }))
  .optional()
  .catch(undefined);

/** The cloud's answer for the phone's position; what is missing in it or damaged is left out. */
const outdoorAir = z
  .object({
    aqi: number.optional().catch(undefined),
    region: z.array(z.object({ city: z.string().catch('') })).catch([]),
    PM2: pollutant,
    PM10: pollutant,
    CO: pollutant,
    O3: pollutant,
    SO2: pollutant,
    NO2: pollutant,
  })
  .catch({ region: [] });
export type OutdoorAir = z.infer<typeof outdoorAir>;

export const readOutdoorAir = (answer: unknown): OutdoorAir => outdoorAir.parse(answer);

/** Every pollutant as its sign is written: the second text is set small. */
export const pollutants = [
  ['PM2', 'PM', '2,5'],
  ['PM10', 'PM', '10'],
  ['CO', 'CO', ''],
  ['O3', 'O', '3'],
  ['SO2', 'SO', '2'],
  ['NO2', 'NO', '2'],
] as const;

const bands = [
  [50, 'good'],
  [100, 'moderate'],
  [150, 'unhealty_for_sensitive_groups'],
  [200, 'unhealthy'],
  [300, 'very_unhealthy'],
] as const;

/** What an index means; its text stands under "air_puvra:air_quality_definitions". */
export const getAirQualityBand = (aqi: number) =>
  bands.find(([highest]) => aqi <= highest)?.[1] ?? 'hazardous';
