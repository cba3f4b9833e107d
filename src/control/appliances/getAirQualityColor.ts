const colors = ['#02FF47', '#FFE255', '#FF9C27', '#F04141'];
const UNKNOWN = '#22BCFF';

/** Returns the colour for the air quality level that a purifier reports, from 0 to 3. */
export const getAirQualityColor = (level: number | undefined): string => colors[level ?? -1] ?? UNKNOWN;
