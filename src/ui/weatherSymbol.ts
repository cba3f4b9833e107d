/**
 * Weather that looks the same by day and by night. Each row has the number of the picture, the weather service's code
 * (with the service's spelling mistakes), and the code's name in `weatherSymbol`.
 */
const steadyWeather = [
  ['04', 'cloudy', 'CLOUDY'],
  ['09', 'rain', 'RAIN'],
  ['10', 'heavyrain', 'HEAVY_RAIN'],
  ['11', 'heavyrainandthunder', 'HEAVY_RAIN_AND_THUNDER'],
  ['12', 'sleet', 'SLEET'],
  ['13', 'snow', 'SNOW'],
  ['14', 'snowandthunder', 'SNOW_AND_THUNDER'],
  ['15', 'fog', 'FOG'],
  ['22', 'rainandthunder', 'RAIN_AND_THUNDER'],
  ['23', 'sleetandthunder', 'SLEET_AND_THUNDER'],
  ['30', 'lightrainandthunder', 'LIGHT_RAIN_AND_THUNDER'],
  ['31', 'lightsleetandthunder', 'LIGHT_SLEET_AND_THUNDER'],
  ['32', 'heavysleetandthunder', 'HEAVY_SLEET_AND_THUNDER'],
  ['33', 'lightsnowandthunder', 'LIGHT_SNOW_AND_THUNDER'],
  ['34', 'heavysnowandthunder', 'HEAVY_SNOW_AND_THUNDER'],
  ['46', 'lightrain', 'LIGHT_RAIN'],
  ['47', 'lightsleet', 'LIGHT_SLEET'],
  ['48', 'heavysleet', 'HEAVY_SLEET'],
  ['49', 'lightsnow', 'LIGHT_SNOW'],
  ['50', 'heavysnow', 'HEAVY_SNOW'],
] as const;

/** Weather that looks different by day, by night and in polar twilight. */
const skyWeather = [
  ['01', 'clearsky', 'CLEAR_SKY'],
  ['02', 'fair', 'FAIR'],
  ['03', 'partlycloudy', 'PARTLY_CLOUDY'],
  ['05', 'rainshowers', 'RAIN_SHOWERS'],
  ['06', 'rainshowersandthunder', 'RAIN_SHOWERS_AND_THUNDER'],
  ['07', 'sleetshowers', 'SLEET_SHOWERS'],
  ['08', 'snowshowers', 'SNOW_SHOWERS'],
  ['20', 'sleetshowersandthunder', 'SLEET_SHOWERS_AND_THUNDER'],
  ['21', 'snowshowersandthunder', 'SNOW_SHOWERS_AND_THUNDER'],
  ['24', 'lightrainshowersandthunder', 'LIGHT_RAIN_SHOWERS_AND_THUNDER'],
  ['25', 'heavyrainshowersandthunder', 'HEAVY_RAIN_SHOWERS_AND_THUNDER'],
  ['26', 'lightssleetshowersandthunder', 'LIGHTS_SLEET_SHOWERS_AND_THUNDER'],
  ['27', 'heavysleetshowersandthunder', 'HEAVY_SLEET_SHOWERS_AND_THUNDER'],
  ['28', 'lightssnowshowersandthunder', 'LIGHTS_SNOW_SHOWERS_AND_THUNDER'],
  ['29', 'heavysnowshowersandthunder', 'HEAVY_SNOW_SHOWERS_AND_THUNDER'],
  ['40', 'lightrainshowers', 'LIGHT_RAIN_SHOWERS'],
  ['41', 'heavyrainshowers', 'HEAVY_RAIN_SHOWERS'],
  ['42', 'lightsleetshowers', 'LIGHT_SLEET_SHOWERS'],
  ['43', 'heavysleetshowers', 'HEAVY_SLEET_SHOWERS'],
  ['44', 'lightsnowshowers', 'LIGHT_SNOW_SHOWERS'],
  ['45', 'heavysnowshowers', 'HEAVY_SNOW_SHOWERS'],
] as const;

const variants = [
  ['D', '_day', '_DAY'],
  ['N', '_night', '_NIGHT'],
  ['M', '_polartwilight', '_POLARTWILIGHT'],
] as const;

type Steady = (typeof steadyWeather)[number];
type Sky = (typeof skyWeather)[number];
type Variant = (typeof variants)[number];

export type WeatherSymbolName = Steady[2] | `${Sky[2]}${Variant[2]}`;
export type WeatherSymbol = Steady[1] | `${Sky[1]}${Variant[1]}`;
export type WeatherIconName = `WeatherIcon${Steady[0] | `${Sky[0]}${Variant[0]}`}`;

interface WeatherPicture {
  name: WeatherSymbolName;
  code: WeatherSymbol;
  icon: WeatherIconName;
}

export const weatherPictures: readonly WeatherPicture[] = [
  ...steadyWeather.map(([number, code, name]) => ({ name, code, icon: `WeatherIcon${number}` as const })),
  ...skyWeather.flatMap(([number, code, name]) =>
    variants.map(
      ([letter, codeEnd, nameEnd]) =>
        ({
          name: `${name}${nameEnd}`,
          code: `${code}${codeEnd}`,
          icon: `WeatherIcon${number}${letter}`,
        }) as const,
    ),
  ),
];

/** All codes of the weather service, by names such as `CLEAR_SKY_DAY`. */
export const weatherSymbol = Object.fromEntries(
  weatherPictures.map(({ name, code }) => [name, code]),
) as Readonly<Record<WeatherSymbolName, WeatherSymbol>>;
