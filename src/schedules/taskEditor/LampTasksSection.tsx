import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { BrightnessComponent } from '#/control/lamps/BrightnessComponent';
import { useScenesColor } from '#/control/lamps/scenes';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { features } from '#/devices/products/features';
import { useDeviceGroupFeatures } from '#/devices/products/useDeviceFeatures';
import { useLocalText } from '#/i18n/useLocalText';
import { TaskForLamp } from '#/icons';
import { Label } from '#/ui/Label';
import { Toggle } from '#/ui/Toggle';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { EntitySelectionState } from './entitySelectionState';
import { FadeRow } from './FadeRow';
import type { FieldAction, FieldDispatch } from './fieldActions';
import { getLampCapabilities } from './lampCapabilities';
import { DEFAULT_BRIGHTNESS, type LampTaskState, lampActions } from './lampTaskState';
import { TaskChoice, TaskSectionContainer, TaskSwitch } from './TaskSectionContainer';
import { TaskEditLocation } from './taskEdit';

interface LampTasksSectionProps {
  state: LampTaskState;
  dispatch: FieldDispatch;
  entityState: EntitySelectionState;
  location: TaskEditLocation;
  title: string;
  /** The small text above the headline of the lists of colours, whites and scenes. */
  overline?: string;
}

/** The fields for lamps: on or off, the brightness, and either a colour, a shade of white or a scene. */
export function LampTasksSection(props: LampTasksSectionProps) {
  const { state, dispatch, entityState, location, title } = props;
  const { power, fadeIn, fadeOut } = state;
  const { t } = useTranslation();
  const [, { text, card }] = useTheme(sheet);
  const isTask = location === TaskEditLocation.EDIT_TASK;
  const { lamps } = getLampCapabilities(entityState.selectedDevices);
  const canFade = useDeviceGroupFeatures(lamps, features.FADE_IN_FADE_OUT);
  const isFading = canFade && location === TaskEditLocation.AUTOMATION_EDIT_ACTION;

  const changePower = () => {
    if (power) {
      clearLight(dispatch);
      if (isTask) dispatch(lampActions.setBrightness(undefined));
    } else if (isTask) dispatch(lampActions.setBrightness(DEFAULT_BRIGHTNESS));
    dispatch(lampActions.setPower(!power));
  };

  return (
    <TaskSectionContainer title={title} icon={<TaskForLamp iconColor={text} cardColor={card} />}>
      <TaskSwitch label={t('tasks:power_label')} value={power} onChange={changePower} />
      {power && isFading && (
        <FadeRow
          direction="in"
          value={fadeIn}
          onChange={(duration) => dispatch(lampActions.setFadeIn(duration))}
        />
      )}
      {power && <BrightnessBox {...props} />}
      {power && <LightChoices {...props} />}
      {!power && isFading && (
        <FadeRow
          direction="out"
          value={fadeOut}
          onChange={(duration) => dispatch(lampActions.setFadeOut(duration))}
        />
      )}
    </TaskSectionContainer>
  );
}

/** Clears the colour, white and scene, including those that are hidden because the lamps don't support them. */
function clearLight(dispatch: FieldDispatch) {
  dispatch(lampActions.setColorId(undefined));
  dispatch(lampActions.setTemperatureId(undefined));
  dispatch(lampActions.setSceneId(undefined));
}

function BrightnessBox({ state, dispatch, location }: LampTasksSectionProps) {
  const { brightness, brightnessActive, sceneId, colorId, temperatureId } = state;
  const { t } = useTranslation();
  const [styles, { card, primary }] = useTheme(sheet);
  const { colors, temperatures } = useConfigColorsAndTemperatures();
  const white = temperatures.find(({ id }) => id === temperatureId);
  const color =
    useScenesColor(sceneId) ??
    colors.find(({ id }) => id === colorId)?.color ??
    (white ? getColorByKelvin(white.kelvin) : primary);
  const name = t('device:brightness');
  return (
    <View style={styles.brightness}>
      <View style={styles.heading}>
        <Label text={name} />
        {brightnessActive !== undefined && (
          <Toggle
            accessibilityLabel={name}
            style={styles.toggle}
            value={brightnessActive}
            onChange={() => dispatch(lampActions.setBrightnessActive(!brightnessActive))}
          />
        )}
      </View>
      {(location === TaskEditLocation.EDIT_TASK || brightnessActive) && (
        <BrightnessComponent
          accessibilityLabel={name}
          value={brightness}
          gradientStart={card}
          gradientEnd={color}
          sliderColors={{ knob: card, knobBorder: card }}
          onChange={(next) => dispatch(lampActions.setBrightness(next))}
        />
      )}
    </View>
  );
}

/**
 * The fields for a colour, a shade of white and a scene. Only one of them can be set, which hides the others. A field
 * that is set is shown even if the selected lamps don't support its value.
 */
function LightChoices({ state, dispatch, entityState, location, overline }: LampTasksSectionProps) {
  const { colorId, temperatureId, sceneId } = state;
  const { t } = useTranslation();
  const localText = useLocalText();
  const { colors, temperatures } = useConfigColorsAndTemperatures();
  const scene = useSelector(getEffectById(sceneId));
  const { isColorCapable, isAllDevicesRgb, someDevicesLedShield, whiteFamilies } = getLampCapabilities(
    entityState.selectedDevices,
  );
  const hasColors = location !== TaskEditLocation.EDIT_TASK;
  const isFree = !colorId && !temperatureId && !sceneId;
  const choose = (light: FieldAction) => {
    clearLight(dispatch);
    dispatch(light);
  };
  const header = { overline };
  const labelOf = (
    presets: readonly { id: number; label: Parameters<typeof localText>[0] }[],
    id: number,
  ) => {
    const preset = presets.find((each) => each.id === id);
    return preset ? localText(preset.label) : '';
  };

  return (
    <>
      {hasColors && (colorId || (isFree && isColorCapable)) && (
        <TaskChoice
          label={t('tasks:color_label')}
          chosen={colorId ? labelOf(colors, colorId) : undefined}
          onPress={() =>
            navigate(ModalRoute.SELECT_COLOR, {
              header,
              selectedColor: colorId,
              handleSelectColor: (id) => choose(lampActions.setColorId(id)),
            })
          }
          onClear={() => dispatch(lampActions.setColorId(undefined))}
        />
      )}
      {hasColors && (temperatureId || (isFree && !someDevicesLedShield)) && (
        <TaskChoice
          label={t('tasks:color_temperature_label')}
          chosen={temperatureId ? labelOf(temperatures, temperatureId) : undefined}
          onPress={() =>
            navigate(ModalRoute.SELECT_COLOR_TEMPERATURE, {
              header,
              selectedColorTemperature: temperatureId,
              handleSelectColorTemperature: (id) => choose(lampActions.setTemperatureId(id)),
              ...whiteFamilies,
            })
          }
          onClear={() => dispatch(lampActions.setTemperatureId(undefined))}
        />
      )}
      {(sceneId || isFree) && (
        <TaskChoice
          label={t('tasks:scene_label')}
          chosen={sceneId ? (scene?.label ?? '') : undefined}
          onPress={() =>
            navigate(ModalRoute.SELECT_SCENE, {
              header,
              selectedScene: sceneId,
              handleSelectScene: (id) => choose(lampActions.setSceneId(id)),
              isAllDevicesRgb,
              someDevicesLedShield,
            })
          }
          onClear={() => dispatch(lampActions.setSceneId(undefined))}
        />
      )}
    </>
  );
}

const sheet = createThemedStyles(({ brightness, size }) => ({
  brightness: { gap: size.m, padding: size.l, borderTopWidth: 1, borderTopColor: brightness },
  heading: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  // Keeps this row as high as the other rows, although the switch is higher than the label.
  toggle: { marginVertical: -3 },
}));
