import { type ReactNode, useReducer } from 'react';
import { useTranslation } from 'react-i18next';
import { useWindowDimensions, View } from 'react-native';
import { lampDualThemedStyles } from '#/control/lamps/lampDualThemedStyles';
import { LampPresetMode } from '#/control/lamps/presetsSlice';
import { useScenes } from '#/control/lamps/scenes';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import type { Effect } from '#/devices/effects/effect';
import { LampColorMode } from '#/devices/lampColorMode';
import { getWhiteFamilies, isOfferedTo } from '#/devices/products/whiteRanges';
import { SwitchCard, SwitchColorWheel, SwitchTemperatureSlider } from '#/icons';
import { Touchable } from '#/ui/Touchable';
import { useTheme } from '#/ui/theme/createThemedStyles';
import { getSquareSide, TILE_GAP } from '#/ui/tileSpacing';
import { useDrawnInTurn } from '#/ui/useDrawnInTurn';
import type { DetailTab } from '../detail/TabView';
import type { Lamp } from './Lamp';

const { RGB, CCT, SCENE } = LampColorMode;

/** Tiles of a large phone's screen. */
const SCREENFUL = 8;

/** Whether tiles stand in the place of a wheel or slider; each tab keeps that while others are open. */
const useView = () => useReducer((hasTiles: boolean) => !hasTiles, false);

/** All colours, on a wheel or by their names; the presets stand below unless they have another place. */
export function useColorTab(lamp: Lamp, hasPresets = true): DetailTab {
  const { t } = useTranslation();
  const [styles] = useTheme(lampDualThemedStyles);
  const [hasTiles, switchView] = useView();
  const { colors } = useConfigColorsAndTemperatures();
  const content = (
    <Choice
      free={lamp.wheel}
      FreeIcon={SwitchColorWheel}
      tiles={<Tiles items={colors} draw={lamp.color} />}
      {...{ hasTiles, switchView }}
    >
      <Brightness lamp={lamp} mode={RGB} />
      {hasPresets && lamp.presets(LampPresetMode.COLOR, styles.presetContainer)}
    </Choice>
  );
  return { title: t('widget:color'), content };
}

/** All whites, on a slider or by their names. */
export function useWhitesTab(lamp: Lamp): DetailTab {
  const { t } = useTranslation();
  const [styles] = useTheme(lampDualThemedStyles);
  const [hasTiles, switchView] = useView();
  const { temperatures } = useConfigColorsAndTemperatures();
  const families = getWhiteFamilies(lamp.productIds);
  const offered = temperatures.filter((preset) => isOfferedTo(families, preset));
  const content = (
    <Choice
      free={lamp.temperatures}
      FreeIcon={SwitchTemperatureSlider}
      tiles={<Tiles items={offered} draw={lamp.temperature} />}
      {...{ hasTiles, switchView }}
    >
      <Brightness lamp={lamp} mode={CCT} />
      {lamp.presets(LampPresetMode.TEMPERATURE, styles.presetContainer)}
    </Choice>
  );
  return { title: t('widget:temperature'), content };
}

/** The families of lights that effects are made for. */
export type EffectFamily = 'rgb_cwww' | 'cwww' | 'rgb';

export function useEffectsTab(lamp: Lamp, family: EffectFamily): DetailTab {
  const { t } = useTranslation();
  const [styles] = useTheme(lampDualThemedStyles);
  const effects = useScenes().filter((effect: Effect) => effect[family]);
  const content = (
    <View style={styles.widgetContainer}>
      <Brightness lamp={lamp} mode={SCENE} />
      <Tiles items={effects} draw={lamp.effect} />
    </View>
  );
  return { title: t('widget:effects'), content };
}

interface ChoiceProps {
  hasTiles: boolean;
  switchView(): void;
  /** To choose from everything there is. */
  free(): ReactNode;
  FreeIcon: typeof SwitchColorWheel;
  tiles: ReactNode;
  children: ReactNode;
}

function Choice({ hasTiles, switchView, free, FreeIcon, tiles, children }: ChoiceProps) {
  const { t } = useTranslation();
  const [styles, { primary, card }] = useTheme(lampDualThemedStyles);
  return (
    <View style={styles.widgetContainer}>
      <Touchable
        accessibilityLabel={t('spoken:switch_view')}
        reach={4}
        onPress={switchView}
        style={styles.switch}
      >
        {hasTiles ? <FreeIcon /> : <SwitchCard primaryColor={primary} cardColor={card} />}
      </Touchable>
      {hasTiles ? tiles : <View style={styles.centerColorPicker}>{free()}</View>}
      {children}
    </View>
  );
}

interface TilesProps<Item> {
  items: readonly Item[];
  draw(item: Item): ReactNode;
}

/** Shows at once what fits on the screen, and the others as soon as that stands. */
function Tiles<Item>({ items, draw }: TilesProps<Item>) {
  const [styles] = useTheme(lampDualThemedStyles);
  const width = 2 * getSquareSide(useWindowDimensions().width, true) + TILE_GAP;
  const areAllShown = useDrawnInTurn();
  const shown = areAllShown ? items : items.slice(0, SCREENFUL);
  return <View style={[styles.scenesContainer, { width }]}>{shown.map(draw)}</View>;
}

function Brightness({ lamp, mode }: { lamp: Lamp; mode: LampColorMode }) {
  const [styles] = useTheme(lampDualThemedStyles);
  return <View style={styles.brightnessContainer}>{lamp.brightness(mode)}</View>;
}
