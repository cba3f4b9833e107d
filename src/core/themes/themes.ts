import { appConfigDefaults } from '../environment';

/** Storage key of the theme id that the user last chose. */
export const ASYNC_STORAGE_THEME_MODE = 'tovra-theme-mode';

/** "#" with six hexadecimal digits, "#" with eight (the last two are the alpha), or "transparent". */
export type Color = string;

/** The colours and sizes that every style function receives. */
export interface ThemeColors {
  primary: Color;
  accent: Color;
  /** Laid over the theme's background picture, which shows wherever this colour is transparent. */
  background: Color;
  backgroundSecondary: Color;
  card: Color;
  cardSecondary: Color;
  text: Color;
  border: Color;
  notification: Color;
  red: Color;
  green: Color;
  black: Color;
  white: Color;
  disabled: Color;
  bubble: Color;
  brightness: Color;
  brightnessOff: Color;
  illustrator: Color;
  error: Color;
  statusBar: Color;
  disabledNew: Color;
  button: { text: Color; outline: Color; background: Color };
  tab: { active: Color; inactive: Color };
  icon: { border: Color; fill: Color; extra: Color; line: Color };
  sliderBackground: { active: Color; inactive: Color };
  size: ThemeSizes;
}

export interface ThemeSizes {
  s: number;
  m: number;
  l: number;
  xl: number;
  xxl: number;
  button: { borderRadius: number; minHeight: number };
  borderRadius: number;
  horizontal: number;
  borderRadiusSecondary: number;
}

export interface AppTheme {
  id: string;
  name: string;
  isDark: boolean;
  isAvailable: boolean;
  /** The default is true. */
  isNavigationAnimationEnable?: boolean;
  backgroundImageUrl?: string;
  isDefaultLightTheme?: boolean;
  isDefaultDarkTheme?: boolean;
  colors: ThemeColors;
}

const size: ThemeSizes = {
  s: 4,
  m: 8,
  l: 16,
  xl: 24,
  xxl: 32,
  button: { borderRadius: 46, minHeight: 46 },
  borderRadius: 20,
  horizontal: 10,
  borderRadiusSecondary: 26,
};

const light: ThemeColors = {
  primary: '#FFE552',
  accent: '#8F8E98',
  background: '#ECECEC',
  backgroundSecondary: '#ECECEC',
  card: '#FFFFFF',
  cardSecondary: '#FFFFFF',
  text: '#201E33',
  border: '#ECECEC',
  notification: '#FFE552',
  red: '#C90707',
  green: '#06A175',
  black: '#1A1C23',
  white: '#FFFFFF',
  disabled: '#A6A5AD',
  bubble: '#ECECEC',
  brightness: '#DADADA',
  brightnessOff: '#F7F7F8',
  illustrator: '#404040',
  error: '#EB1773',
  statusBar: '#8E8E8E',
  disabledNew: '#DADADA',
  button: { text: '#201E33', outline: '#201E33', background: '#F7F7F8' },
  tab: { active: '#201E33', inactive: '#8B8B8B' },
  icon: { border: '#222B45', fill: '#FFE552', extra: '#FFFFFF', line: '#404040' },
  sliderBackground: { active: '#F7F7F8', inactive: '#DEDFE3' },
  size,
};

const dark: ThemeColors = {
  ...light,
  accent: '#FFE552',
  background: '#1A1C23',
  backgroundSecondary: '#1A1C23',
  card: '#3C3E44',
  cardSecondary: '#3C3E44',
  text: '#FFFFFF',
  border: '#1A1C23',
  bubble: '#FFFFFF',
  brightness: '#555555',
  brightnessOff: '#A6A5AD',
  statusBar: '#101115',
  disabledNew: '#8F8E98',
  button: { text: '#201E33', outline: '#FFE552', background: '#F7F7F8' },
  tab: { active: '#FFFFFF', inactive: '#8B8B8B' },
  icon: { border: '#FFE552', fill: '#FFFFFF', extra: '#1A1C23', line: '#FFFFFF' },
  sliderBackground: { active: '#555555', inactive: '#A6A5AD' },
};

const winter: ThemeColors = {
  ...dark,
  primary: '#1399E4',
  accent: '#9AD3FF',
  background: 'transparent',
  backgroundSecondary: '#0F2265',
  card: '#00579E',
  cardSecondary: '#00579E',
  border: '#5791C0',
  disabled: '#5791C0',
  brightness: '#498ABD',
  brightnessOff: '#9AD3FF',
  illustrator: '#5791C0',
  statusBar: '#0F2265',
  button: { text: '#FFFFFF', outline: '#1399E4', background: '#1399E4' },
  tab: { active: '#1399E4', inactive: '#FFFFFF' },
  icon: { ...dark.icon, border: '#1399E4' },
};

/** The partner brand uses nearly square corners. */
const vanteri: ThemeColors = {
  ...dark,
  primary: '#FFFFFF',
  accent: '#FFFFFF',
  background: '#00000000',
  backgroundSecondary: '#000000',
  card: '#3C3E44A0',
  statusBar: '#000000',
  button: { text: '#000000', outline: '#FFFFFF', background: '#FFFFFF' },
  icon: { ...dark.icon, border: '#E9BDFF', extra: '#260B0D' },
  size: { ...size, button: { ...size.button, borderRadius: 7 }, borderRadius: 7, borderRadiusSecondary: 7 },
};

const spring: ThemeColors = {
  ...light,
  accent: '#638941',
  background: 'transparent',
  backgroundSecondary: '#E2FCCC',
  card: '#F0FEE5',
  cardSecondary: '#F0FEE5',
  disabled: '#A7B898',
  brightness: '#C8E5CD',
  brightnessOff: '#4F614C',
  tab: { ...light.tab, inactive: '#638941' },
  icon: { ...light.icon, border: '#638941' },
};

const spooky: ThemeColors = {
  ...dark,
  background: 'transparent',
  backgroundSecondary: '#000000',
  card: '#272727',
  cardSecondary: '#272727',
  text: '#BCBCBC',
  border: '#666666',
  disabled: '#808080',
  brightness: '#121212',
  brightnessOff: '#555555',
  button: { ...dark.button, text: '#272727' },
  tab: { active: '#FFE552', inactive: '#666666' },
};

const oled: ThemeColors = {
  ...dark,
  background: '#000000',
  backgroundSecondary: '#000000',
  border: '#000000',
  black: '#000000',
  icon: { ...dark.icon, extra: '#000000' },
};

interface ThemeRow {
  id: string;
  name: string;
  picture: string;
  colors: ThemeColors;
  isNavigationAnimationEnable?: boolean;
  isDefault?: boolean;
}

const common = ({ id, name, picture, colors, isNavigationAnimationEnable = false }: ThemeRow) => ({
  id,
  name,
  isAvailable: true,
  isNavigationAnimationEnable,
  backgroundImageUrl: `${appConfigDefaults.configBaseURL}/${picture}`,
  colors,
});

const lightTheme = (row: ThemeRow): AppTheme => ({
  ...common(row),
  isDark: false,
  isDefaultLightTheme: row.isDefault ?? false,
});

const darkTheme = (row: ThemeRow): AppTheme => ({
  ...common(row),
  isDark: true,
  isDefaultDarkTheme: row.isDefault ?? false,
});

/** The built-in themes. A remote configuration may have a list of its own. */
export const themes: AppTheme[] = [
  lightTheme({
    id: '1',
    name: 'Tovra Light',
    picture: 'light.jpg',
    colors: light,
    isNavigationAnimationEnable: true,
    isDefault: true,
  }),
  darkTheme({
    id: '2',
    name: 'Tovra Dark',
    picture: 'dark.jpg',
    colors: dark,
    isNavigationAnimationEnable: true,
    isDefault: true,
  }),
  darkTheme({ id: '3', name: 'Tovra Winter', picture: 'winter.png', colors: winter }),
  darkTheme({ id: '4', name: 'Vanteri', picture: 'vanteri.png', colors: vanteri }),
  lightTheme({ id: '5', name: 'Tovra Spring', picture: 'spring.png', colors: spring }),
  lightTheme({
    id: '6',
    name: 'Sunny',
    picture: 'sunny.png',
    colors: { ...light, background: 'transparent' },
  }),
  darkTheme({ id: '7', name: 'Spooky', picture: 'spooky.png', colors: spooky }),
  lightTheme({
    id: '8',
    name: 'EM 2024',
    picture: 'euro2024.jpg',
    colors: { ...light, background: 'transparent', tab: { ...light.tab, inactive: '#047356' } },
  }),
  darkTheme({
    id: '9',
    name: 'Tovra OLED',
    picture: 'oled.jpg',
    colors: oled,
    isNavigationAnimationEnable: true,
  }),
];
