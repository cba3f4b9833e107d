import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { NatureSound } from '#/core/appConfig/AppConfig';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { convertEffectCommand } from '#/devices/effects/effectCommands';
import { scenes } from '#/devices/effects/effectsSlice';
import { AddColorEffectIcon, CopyIcon, ImportColorEffectIcon, PaperBin, Undo } from '#/icons';
import { confirm } from '#/ui/confirm';
import { useFormContext } from '#/ui/forms/formContext';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useAddStep, useEffectActions, useEffectState } from './EffectProvider';
import { createStep, type EffectFamilies } from './effectSteps';
import { SoundRow } from './SoundRow';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.IMPORT_EFFECT]: {
      handleSelectScene(sceneId: number): void;
      /** Whether to offer the scenes for colour lamps. */
      isAllDevicesRgb?: boolean;
      /** Whether to offer the scenes for LED shields. By default, the scenes for white lamps are offered. */
      someDevicesLedShield?: boolean;
    };
  }
}

interface EffectOptionsProps {
  families: EffectFamilies;
  sound?: NatureSound;
  onChangeSound(sound?: NatureSound): void;
  /** `onRemove` and `onDouble` are missing for a new effect. */
  onRemove?(): void;
  onDouble?(label: string): void;
}

export function EffectOptions({ families, sound, onChangeSound, onRemove, onDouble }: EffectOptionsProps) {
  const { t } = useTranslation();
  const [styles, { text, disabled, danger, primary, button }] = useTheme(sheet);
  const { values, isValid } = useFormContext();
  const label = String(values.label);
  const { setColorEffects, undo } = useEffectActions();
  const canUndo = useEffectState(({ undoColorEffects }) => undoColorEffects.length > 0);
  const hasSteps = useEffectState(({ colorEffects }) => colorEffects.length > 0);
  const addStep = useAddStep();

  const importScene = (sceneId: number) => {
    const scene = scenes.find(({ id }) => id === sceneId);
    if (!scene) return;
    setColorEffects(convertEffectCommand(scene));
    if (scene.sound) onChangeSound(scene.sound);
  };

  return (
    <View style={styles.options}>
      <Label secondary text={t('effect:color_effect_options')} />
      <SoundRow sound={sound} onChange={onChangeSound} />
      <View style={styles.buttons}>
        {onRemove && (
          <Option
            name={t('effect:remove_effect')}
            disabled={!isValid}
            onPress={() => confirm(label, t('effect:confirm_text'), onRemove, 'destructive')}
            color={isValid ? danger : disabled}
          >
            <PaperBin iconColor={isValid ? danger : disabled} />
          </Option>
        )}
        {onDouble && (
          <Option name={t('effect:duplicate_effect')} disabled={!hasSteps} onPress={() => onDouble(label)}>
            <CopyIcon iconColor={hasSteps ? text : disabled} />
          </Option>
        )}
        {!onRemove && (
          <Option
            name={t('effect:import_effect')}
            onPress={() =>
              navigate(ModalRoute.IMPORT_EFFECT, {
                handleSelectScene: importScene,
                isAllDevicesRgb: families.rgb_cwww,
                someDevicesLedShield: families.rgb,
              })
            }
          >
            <ImportColorEffectIcon iconColor={text} />
          </Option>
        )}
        <Option name={t('spoken:undo')} disabled={!canUndo} onPress={undo}>
          <Undo iconColor={canUndo ? text : disabled} />
        </Option>
        <Option
          name={t('effect:add_color_event')}
          onPress={() => addStep(createStep(families))}
          background={primary}
        >
          <AddColorEffectIcon iconColor={button.text} />
        </Option>
      </View>
    </View>
  );
}

interface OptionProps {
  name: string;
  onPress(): void;
  disabled?: boolean;
  /** The colour of the border. By default, there is no border. */
  color?: string;
  background?: string;
  children: ReactNode;
}

function Option({ name, onPress, disabled, color, background, children }: OptionProps) {
  const [styles] = useTheme(sheet);
  return (
    <Touchable
      accessibilityLabel={name}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.button,
        background !== undefined && { backgroundColor: background },
        color !== undefined && { borderWidth: 2, borderColor: color },
      ]}
    >
      {children}
    </Touchable>
  );
}

const sheet = createThemedStyles(({ cardSecondary, size }) => ({
  options: { marginTop: size.m, gap: size.m },
  buttons: { flexDirection: 'row', justifyContent: 'space-between' },
  button: {
    width: 60,
    height: 60,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: size.l,
    backgroundColor: cardSecondary,
  },
}));
