import type { ComponentType } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';
import * as animations from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { hasColorFilters } from '#/animations/colorFilters';
import { makeReadable } from '#/core/themes/readableColors';
import { type AppTheme, themes } from '#/core/themes/themes';
import * as icons from '#/icons';
import { appPictureNames, getAppPicture } from '#/icons/appPictures';
import type { IconProps } from '#/icons/IconProps';
import * as rooms from '#/icons/roomIcons';

type Sample = Record<string, unknown>;
type Source = animations.AnimationSource;

const lamps = ['rgb-cw-ww.e27', 'rgb-cw-ww.e14', 'cw-ww.g95', 'rgb-cw-ww.gu10', 'tr-vqmx5.rgbcw'].map(
  (kind): Sample => ({ productId: `@tovra.lighting.${kind}` }),
);
const audio = { calculatedColor: { red: 60, green: 30, blue: 90 }, lastMagnitudeValue: 2, hueValue: 0.6 };

/** The props, apart from colours, that are needed to show every variant of an icon. */
const SAMPLES = new Map<string, Sample[]>([
  ['AirPuvraSceneIcon', [{ icon: 'scene_fan' }, {}]],
  ['AirQualityShowOnSlider', [{ width: 200, aqi: 70 }]],
  [
    'Battery',
    [
      { variant: 'info', percentage: 80 },
      { variant: 'info', percentage: 15 },
      { variant: 'charging', percentage: 50 },
      { variant: 'connecting', percentage: 50 },
      { variant: 'error', percentage: 0 },
    ],
  ],
  ['Bulb', [...lamps, { selectedColor: undefined }]],
  ['BulbIcon', lamps],
  ['BulbNoConnection', lamps.map((lamp) => ({ ...lamp, selectedColor: undefined }))],
  ['BulbUpdate', lamps],
  ['CircularProgress', [{ radius: 12, strokeWidth: 2, percentage: 20 }]],
  ['FoodAmountIcon', [1, 3, 4, 6, 8].map((amount) => ({ amount, size: 24 }))],
  [
    'MenuIcon',
    ['room', 'device', 'group', 'timer', 'routine', 'automation', 'aquarium'].map((entry) => ({
      icon: `add_${entry}`,
    })),
  ],
  ['MusicSyncBack', [{ active: true }, { active: false }]],
  ['MusicSyncColorSourceIcon', Object.values(icons.ColorSource).map((colorSource) => ({ colorSource }))],
  ['MusicSyncSensitivityIcon', Object.values(icons.Sensitivity).map((sensitivity) => ({ sensitivity }))],
  [
    'MusicSyncWaveIcon',
    [
      { flip: 0, colorStep: 7, displayStyle: 1, selectedColor: audio },
      { flip: 1, colorStep: 3, displayStyle: 2, selectedColor: audio },
    ],
  ],
  [
    'TabIcon',
    ['home', 'automation', 'settings', 'spotlight'].flatMap((tab) => [
      { iconName: `navigation_${tab}`, size: 35 },
      { iconName: `navigation_${tab}_active`, size: 35 },
    ]),
  ],
]);

const ON_PRIMARY =
  /^(AddButton|PlaySound|PauseSound|PreviewIcon|EditIcon|UtilAdd|StopScenario|RGBIcon|TurnOn)$/;
const ON_BUTTON = /^TurnO/;

function colorsOf(name: string, theme: AppTheme): IconProps {
  const colors = makeReadable(theme.colors);
  if (name === 'CircularProgress') return {};
  const isButton = ON_BUTTON.test(name) || ON_PRIMARY.test(name);
  return {
    color: colors.text,
    iconColor: name in rooms ? colors.icon.border : isButton ? colors.button.text : colors.text,
    backgroundColor: ON_PRIMARY.test(name)
      ? colors.primary
      : isButton
        ? colors.button.background
        : colors.brightness,
    iconFillColor: colors.icon.fill,
    primaryColor: colors.primary,
    accentColor: colors.tone,
    textColor: colors.text,
    cardColor: colors.card,
    selectedColor: '#FF9F43',
    errorColor: colors.error,
    illustratorColor: colors.illustrator,
    iconLineColor: colors.icon.line,
    inactiveTabColor: colors.tab.inactive,
    whiteColor: colors.white,
  };
}

interface PictureGalleryProps {
  themeId?: string;
  /** A regular expression. Only matching names are shown. */
  pattern?: string;
}

export function PictureGallery({ themeId = '1', pattern = '' }: PictureGalleryProps) {
  const theme = themes.find(({ id }) => id === themeId) ?? themes[0]!;
  const { colors } = theme;
  const shown = new RegExp(pattern);
  const matching = <Value,>(module: Record<string, unknown>, kind: string) =>
    Object.entries(module).filter(([name, value]) => typeof value === kind && shown.test(name)) as [
      string,
      Value,
    ][];
  const card = [styles.cell, { backgroundColor: colors.cardSecondary }];
  const label = [styles.name, { color: colors.text }];
  const pictures = appPictureNames.map((name) => [name, getAppPicture(name)!] as const);
  return (
    <View style={[styles.page, { backgroundColor: colors.backgroundSecondary }]}>
      {matching<ComponentType<IconProps>>(icons, 'function').flatMap(([name, Icon]) =>
        (SAMPLES.get(name) ?? [{}]).map((sample, index) => (
          <View key={`${name}${index}`} style={card}>
            <Icon {...colorsOf(name, theme)} {...sample} />
            <Text style={label}>{name}</Text>
          </View>
        )),
      )}
      {[...matching<Source>(animations, 'object'), ...pictures.filter(([name]) => shown.test(name))].map(
        ([name, source]) => (
          <View key={name} style={card}>
            {'uri' in source ? (
              <Image source={source} resizeMode="contain" style={{ width: 208, height: 208 }} />
            ) : (
              <AnimationView source={source} colorFilters={filtersOf(name, source, theme)} />
            )}
            <Text style={label}>{name}</Text>
          </View>
        ),
      )}
    </View>
  );
}

function filtersOf(name: string, document: animations.LottieDocument, { colors }: AppTheme) {
  if (name === 'MUSIC_SYNC_NOTE') return animations.getSingleColorFilters(document, colors.primary);
  const set = name === 'MAINTANANCE' ? 'ENJOY' : name;
  return hasColorFilters(set) ? animations.getColorFilters(set, colors) : undefined;
}

const styles = StyleSheet.create({
  page: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: 6, padding: 12 },
  cell: {
    minWidth: 92,
    padding: 8,
    gap: 6,
    alignItems: 'center',
    justifyContent: 'space-between',
    borderRadius: 8,
  },
  name: { fontSize: 9, fontFamily: 'IBM Plex Sans, sans-serif' },
});
