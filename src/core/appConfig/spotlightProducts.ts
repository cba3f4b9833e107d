import { appConfigDefaults } from '../environment';
import type { NewsCard } from './AppConfig';

const shop = appConfigDefaults.zr2PartsShopURL;
const appPage = `${appConfigDefaults.webviewDefaultUrl}app`;

const card = (
  id: number,
  title: string,
  description: string,
  shopURL: string,
  picture: string,
): NewsCard => ({
  id,
  title,
  description,
  shopURL,
  iconName: 'extrenalLink',
  imageURL: `${appConfigDefaults.configBaseURL}/${picture}`,
});

/** The cards of the explore tab, newest first. */
export const spotlightProducts: NewsCard[] = [
  card(
    16,
    'Bandix: light in a line',
    'The LED strip with 90 LEDs per metre. Even colours without dark spots, behind the sofa or along the shelf.',
    `${shop}/bandix`,
    'news_bandix.png',
  ),
  card(
    15,
    'White table lamp with vintage bulb',
    'A calm shape in white and the warm filament of the G95. The set is ready to glow when you unpack it.',
    `${shop}/table-lamp-white-vintage`,
    'news_table_lamp_white.png',
  ),
  card(
    14,
    'Spooky season',
    'Pumpkins, bats and a full moon: the Halloween skin is here. You find it in the settings under skins.',
    appPage,
    'news_spooky.png',
  ),
  card(
    13,
    'Sunny: summer in your app',
    'Blue sky and warm sand for your home screen. Choose "Sunny" in the settings under skins.',
    appPage,
    'news_sunny.png',
  ),
  card(
    12,
    'Spring is in the app',
    'Fresh green for the first warm days. The new spring skin waits for you in the settings.',
    appPage,
    'news_spring.png',
  ),
  card(
    11,
    'Your own light effects',
    'Put colours and fades together in the effect editor, and add a nature sound that plays along.',
    appPage,
    'news_effects.png',
  ),
  card(
    10,
    'Let it snow',
    'Snowflakes over a clear blue night: give your app the winter skin for the cold months.',
    appPage,
    'news_winter.png',
  ),
  card(
    9,
    'Puvra starter set',
    'The robot vacuum takes care of the floor, three E27 colour lamps of the mood. One set, one app.',
    `${shop}/puvra-starter-set`,
    'news_puvra_set.png',
  ),
  card(
    8,
    'Black table lamp',
    'Slim, matt and at home on every sideboard. On its own, or as a vintage set with the G95 bulb.',
    `${shop}/table-lamp-black`,
    'news_table_lamp_black.png',
  ),
  card(
    7,
    'E27 Color',
    'Sixteen million colours and every white from candle to daylight, for the socket that every home has.',
    `${shop}/e27-color`,
    'news_e27_color.png',
  ),
  card(
    6,
    'E27 White',
    'Warm in the evening, cool at the desk: the white lamp that follows your day.',
    `${shop}/e27-white`,
    'news_e27_white.png',
  ),
  card(
    5,
    'E14 Color',
    'The candle shape for chandeliers and bedside lamps, now in every colour you like.',
    `${shop}/e14-color`,
    'news_e14_color.png',
  ),
  card(
    4,
    'E14 White',
    'Small socket, soft light. The white candle dims down to a glimmer.',
    `${shop}/e14-white`,
    'news_e14_white.png',
  ),
  card(
    3,
    'G95 Vintage',
    'A large glass globe with a golden filament. Made to be seen, even without a shade.',
    `${shop}/g95-vintage`,
    'news_g95_vintage.png',
  ),
  card(
    2,
    'GU10 Color',
    'Colour accents from the ceiling: the spot for kitchens, halls and pictures on the wall.',
    `${shop}/gu10-color`,
    'news_gu10_color.png',
  ),
  card(
    1,
    'GU10 White',
    'Clear light exactly where you need it, from cosy to focused.',
    `${shop}/gu10-white`,
    'news_gu10_white.png',
  ),
];
