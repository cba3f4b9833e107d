import { z } from 'zod';
import { roundTo } from '#/core/numbers';

/** Reads a number, which the cloud may send as a string. */
const number = z.preprocess((value) => Number.parseFloat(String(value)), z.number());

const pollutant = z
  .object({ measure_value: number, unit: z.string().catch('') })
  .transform(({ measure_value, unit }) => ({ value: roundTo(measure_value, 1), unit }))
  .optional()
  .catch(undefined);

/** The outdoor air at the phone's position, as reported by the cloud. Missing and invalid values are left out. */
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

/** The second part of a pollutant's symbol is shown in small type. */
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

/**
 * Returns the rating of an air quality index, which is also the key of its text in "air_puvra:air_quality_definitions".
 */
export const getAirQualityBand = (aqi: number) =>
  bands.find(([highest]) => aqi <= highest)?.[1] ?? 'hazardous';
