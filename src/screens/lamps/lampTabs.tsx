import { type ReactNode, useReducer } from 'react';
import { useTranslation } from 'react-i18next';
import { useWindowDimensions, View } from 'react-native';
import { lampDualThemedStyles } from '#/control/lamps/lampDualThemedStyles';
import { LampPresetMode } from '#/control/lamps/presetsSlice';
import { useScenes } from '#/control/lamps/scenes';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import type { Effect } from '#/devices/effects/effect';
import { LampColorMode } from '#/devices/lampColorMode';
import { getWhiteFamilies, isPresetAvailable } from '#/devices/products/whiteRanges';
import { SwitchCard, SwitchColorWheel, SwitchTemperatureSlider } from '#/icons';
import { Touchable } from '#/ui/Touchable';
import { useTheme } from '#/ui/theme/createThemedStyles';
import { getSquareSide, TILE_GAP } from '#/ui/tileSpacing';
import { useDeferredRender } from '#/ui/useDeferredRender';
import type { DetailTab } from '../detail/TabView';
import type { Lamp } from './Lamp';

const { RGB, CCT, SCENE } = LampColorMode;

/** How many tiles are rendered at first: as many as fit on the screen of a large phone. */
const INITIAL_TILES = 8;

/** Returns whether a tab shows tiles instead of a wheel or slider, and a function that switches between the two. */
const useTilesToggle = () => useReducer((hasTiles: boolean) => !hasTiles, false);

export function useColorTab(lamp: Lamp, hasPresets = true): DetailTab {
  const { t } = useTranslation();
  const [styles] = useTheme(lampDualThemedStyles);
  const [hasTiles, switchView] = useTilesToggle();
  const { colors } = useConfigColorsAndTemperatures();
  const content = (
    <SwitchableView
      renderPicker={lamp.wheel}
      PickerIcon={SwitchColorWheel}
      tiles={<Tiles items={colors} renderItem={lamp.color} />}
      {...{ hasTiles, switchView }}
    >
      <Brightness lamp={lamp} mode={RGB} />
      {hasPresets && lamp.presets(LampPresetMode.COLOR, styles.presetContainer)}
    </SwitchableView>
  );
  return { title: t('widget:color'), content };
}

export function useWhitesTab(lamp: Lamp): DetailTab {
  const { t } = useTranslation();
  const [styles] = useTheme(lampDualThemedStyles);
  const [hasTiles, switchView] = useTilesToggle();
  const { temperatures } = useConfigColorsAndTemperatures();
  const families = getWhiteFamilies(lamp.productIds);
  const offered = temperatures.filter((preset) => isPresetAvailable(families, preset));
  const content = (
    <SwitchableView
      renderPicker={lamp.temperatures}
      PickerIcon={SwitchTemperatureSlider}
      tiles={<Tiles items={offered} renderItem={lamp.temperature} />}
      {...{ hasTiles, switchView }}
    >
      <Brightness lamp={lamp} mode={CCT} />
      {lamp.presets(LampPresetMode.TEMPERATURE, styles.presetContainer)}
    </SwitchableView>
  );
  return { title: t('widget:temperature'), content };
}

/** The kinds of lamps that effects are made for: colour and white, only white, or only colour. */
export type EffectFamily = 'rgb_cwww' | 'cwww' | 'rgb';

export function useEffectsTab(lamp: Lamp, family: EffectFamily): DetailTab {
  const { t } = useTranslation();
  const [styles] = useTheme(lampDualThemedStyles);
  const effects = useScenes().filter((effect: Effect) => effect[family]);
  const content = (
    <View style={styles.widgetContainer}>
      <Brightness lamp={lamp} mode={SCENE} />
      <Tiles items={effects} renderItem={lamp.effect} />
    </View>
  );
  return { title: t('widget:effects'), content };
}

interface SwitchableViewProps {
  hasTiles: boolean;
  switchView(): void;
  /** Renders the wheel or slider with the whole range. */
  renderPicker(): ReactNode;
  PickerIcon: typeof SwitchColorWheel;
  tiles: ReactNode;
  children: ReactNode;
}

function SwitchableView({
  hasTiles,
  switchView,
  renderPicker,
  PickerIcon,
  tiles,
  children,
}: SwitchableViewProps) {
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
        {hasTiles ? <PickerIcon /> : <SwitchCard primaryColor={primary} cardColor={card} />}
      </Touchable>
      {hasTiles ? tiles : <View style={styles.centerColorPicker}>{renderPicker()}</View>}
      {children}
    </View>
  );
}

interface TilesProps<Item> {
  items: readonly Item[];
  renderItem(item: Item): ReactNode;
}

/** First renders only the tiles that fit on the screen, and then all of them. */
function Tiles<Item>({ items, renderItem }: TilesProps<Item>) {
  const [styles] = useTheme(lampDualThemedStyles);
  const width = 2 * getSquareSide(useWindowDimensions().width, true) + TILE_GAP;
  const areAllShown = useDeferredRender();
  const shown = areAllShown ? items : items.slice(0, INITIAL_TILES);
  return <View style={[styles.scenesContainer, { width }]}>{shown.map(renderItem)}</View>;
}

function Brightness({ lamp, mode }: { lamp: Lamp; mode: LampColorMode }) {
  const [styles] = useTheme(lampDualThemedStyles);
  return <View style={styles.brightnessContainer}>{lamp.brightness(mode)}</View>;
}
