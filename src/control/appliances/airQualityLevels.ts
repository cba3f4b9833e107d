import {
  AIR_QUALITY_ANIMATION_BAD,
  AIR_QUALITY_ANIMATION_EXCELLENT,
  AIR_QUALITY_ANIMATION_GOOD,
  AIR_QUALITY_ANIMATION_VERY_BAD,
  AQI_OVERVIEW_BAD,
  AQI_OVERVIEW_EXCELLENT,
  AQI_OVERVIEW_GOOD,
  AQI_OVERVIEW_VERY_BAD,
  type LottieDocument,
} from '#/animations';

interface AirQualityLevel {
  /** An animation that is played in a loop, at a tenth of its normal speed. */
  overview: LottieDocument;
  wheel: LottieDocument;
  legend: string;
}

/** The cleanest level comes first. */
export const airQualityLevels: readonly AirQualityLevel[] = [
  { overview: AQI_OVERVIEW_EXCELLENT, wheel: AIR_QUALITY_ANIMATION_EXCELLENT, legend: '<36 µg/m³' },
  { overview: AQI_OVERVIEW_GOOD, wheel: AIR_QUALITY_ANIMATION_GOOD, legend: '36-76 µg/m³' },
  { overview: AQI_OVERVIEW_BAD, wheel: AIR_QUALITY_ANIMATION_BAD, legend: '76-115 µg/m³' },
  { overview: AQI_OVERVIEW_VERY_BAD, wheel: AIR_QUALITY_ANIMATION_VERY_BAD, legend: '>115 µg/m³' },
];

/** An unknown level looks like clean air. */
export const getAirQualityLevel = (level: number | undefined): AirQualityLevel =>
  airQualityLevels[level ?? 0] ?? airQualityLevels[0]!;

/** Returns the air quality level of a group, based on the mean particle concentration that its members measure. */
export const getAirQuality = (mean: number | undefined): number =>
  [35, 75, 115].filter((limit) => (mean ?? 0) > limit).length;
