/*
 * Provides the pickers for a colour, a white, a scene and a scenario. Each one reads its params
 * from the route, narrows a list of presets or effects to what may be offered, and leaves the
 * selection and its confirmation to TilePicker, which hands the chosen id to the handler from the
 * params. The screens differ only in their list, texts and tile.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { ColorTile } from '#/control/lamps/ColorTile';
import { SceneTile } from '#/control/lamps/SceneTile';
import { TemperatureTile } from '#/control/lamps/TemperatureTile';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import { isPresetAvailable, type WhiteFamilies } from '#/devices/products/whiteRanges';
import { SelectScenarioTile } from '#/effects/SelectScenarioTile';
import { type PickerHeader, TilePicker } from './TilePicker';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.SELECT_COLOR]: {
      /**
       * The caller can set only the overline, because the screen has a fixed headline. The same
       * holds for the picker for whites.
       */
      header: Pick<PickerHeader, 'overline'>;
      /**
       * A value that isn't the id of a colour selects nothing. With 0, for example, the picker
       * can't be confirmed until the user has chosen a tile.
       */
      selectedColor?: number;
      handleSelectColor(id: number): void;
    };
    [ModalRoute.SELECT_COLOR_TEMPERATURE]: {
      header: Pick<PickerHeader, 'overline'>;
      selectedColorTemperature?: number;
      /**
       * These flags describe the selected lamps and limit the whites on offer.
       */
      handleSelectColorTemperature(id: number): void;
    } & WhiteFamilies;
    [ModalRoute.SELECT_SCENE]: {
      header: PickerHeader;
      selectedScene?: number;
      handleSelectScene(id: number): void;
      /** Whether to offer the scenes for colour lamps. */
      isAllDevicesRgb?: boolean;
      /** Whether to offer the scenes for LED shields. By default, the scenes for white lamps are offered. */
      someDevicesLedShield?: boolean;
    };
    [ModalRoute.SELECT_SCENARIO]: {
      header: PickerHeader;
      selectedScenario?: number;
      handleSelectScenario(id: number): void;
    };
  }
}

export function SelectColorScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SELECT_COLOR>>();
  const { colors } = useConfigColorsAndTemperatures();
  return (
    <TilePicker
      header={{ overline: params.header.overline, headline: t('siri:save_color') }}
      items={colors}
      selected={params.selectedColor}
      onSelect={params.handleSelectColor}
    >
      {(color, isActive, choose) => (
        <ColorTile key={color.id} color={color} isActive={isActive} onPress={choose} />
      )}
    </TilePicker>
  );
}

export function SelectColorTemperatureScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SELECT_COLOR_TEMPERATURE>>();
  const { temperatures } = useConfigColorsAndTemperatures();
  // The params themselves serve as the description of the lamps. With isAllDevicesG95, for
  // example, Warm, Ambient and Vibrant remain. Without any flag, only Ambient and Vibrant do,
  // because the lamps may differ.
  const offered = temperatures.filter((preset) => isPresetAvailable(params, preset));
  return (
    <TilePicker
      header={{ overline: params.header.overline, headline: t('siri:save_color_temperature') }}
      items={offered}
      selected={params.selectedColorTemperature}
      onSelect={params.handleSelectColorTemperature}
    >
      {(temperature, isActive, choose) => (
        <TemperatureTile
          key={temperature.id}
          temperature={temperature}
          isActive={isActive}
          onPress={choose}
        />
      )}
    </TilePicker>
  );
}

export function SelectSceneScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SELECT_SCENE>>();
  const { header, isAllDevicesRgb, someDevicesLedShield } = params;
  // The order matters if both flags are set: isAllDevicesRgb wins. Without either flag, only
  // scenes for white lamps are left, which suits a mixed selection in which some lamps can't show
  // colours.
  const family = isAllDevicesRgb ? 'rgb_cwww' : someDevicesLedShield ? 'rgb' : 'cwww';
  return (
    <TilePicker
      header={{ overline: t('scene:title'), headline: t('scene:select_scene'), ...header }}
      items={useEffectsOf(family)}
      selected={params.selectedScene}
      onSelect={params.handleSelectScene}
    >
      {(scene, isActive, choose) => (
        <SceneTile key={scene.id} scene={scene} isActive={isActive} onPress={choose} />
      )}
    </TilePicker>
  );
}

/**
 * Scenarios are stored in the same list as scenes, so the family alone keeps the two pickers
 * apart. The header from the params is spread last, so its texts replace the standard ones, as in
 * the picker for scenes.
 */
export function SelectScenarioScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SELECT_SCENARIO>>();
  return (
    <TilePicker
      header={{ overline: t('scene:title'), headline: t('scene:select_scenario'), ...params.header }}
      items={useEffectsOf('air_purifier')}
      selected={params.selectedScenario}
      onSelect={params.handleSelectScenario}
    >
      {(scenario, isActive, choose) => (
        <SelectScenarioTile key={scenario.id} scenario={scenario} isActive={isActive} onPress={choose} />
      )}
    </TilePicker>
  );
}

/**
 * Each family is a flag of its own, so an effect can belong to several, and one without the flag
 * is left out. The filter runs outside the selector because it creates a new array each time.
 * Inside, useSelector would see a changed result after every action and render the picker again.
 */
const useEffectsOf = (family: 'rgb_cwww' | 'rgb' | 'cwww' | 'air_purifier'): Effect[] =>
  useSelector(getEffects).filter((effect) => effect[family]);
