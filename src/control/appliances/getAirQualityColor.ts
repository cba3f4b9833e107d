const colors = ['#02FF47', '#FFE255', '#FF9C27', '#F04141'];
const UNKNOWN = '#22BCFF';

/** The colour of a purifier's own air-quality level, 0 to 3. */
export const getAirQualityColor = (level: number | undefined): string => colors[level ?? -1] ?? UNKNOWN;
