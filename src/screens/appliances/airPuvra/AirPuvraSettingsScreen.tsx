/*
 * Shows the settings of one purifier in sections for general options, the lights, and the timer
 * and filter, with the removal rows at the end. The device record comes from the route, and
 * `useDeviceSettings` adds the rows that other devices' settings can share. The switches are built
 * by hooks that return row data, which `RowCard` then draws. Most values are device traits, read
 * and written by trait id, whereas the separate light is a flag on the record in the store.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import {
  AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID,
  AIR_PUVRA_CHILD_LOCK_TRAIT_ID,
  AIR_PUVRA_IONIZATION_SWITCH_TRAIT_ID,
  AIR_PUVRA_KEY_TONE_TRAIT_ID,
  AIR_PUVRA_PANEL_BRIGHTNESS_TRAIT_ID,
  AIR_PUVRA_PANEL_SWITCH_TRAIT_ID,
  AIR_PUVRA_PET_MODE_TIMER_TRAIT_ID,
  AIR_PUVRA_SLEEP_BRIGHTNESS_TRAIT_ID,
} from '#/control/appliances/purifierTraits';
import { BrightnessComponent } from '#/control/lamps/BrightnessComponent';
import { useDeviceState, useDeviceStateSetter } from '#/control/useDeviceState';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { convertMinuteToHours } from '#/core/time';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { LockIcon, UnLockIcon } from '#/icons';
import { ControlNameContext } from '#/ui/controlName';
import { Label } from '#/ui/Label';
import type { ListItemProps } from '#/ui/ListItem';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import { RowCard } from '#/ui/RowCard';
import { Toggle } from '#/ui/Toggle';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { SettingsLayout } from '../../deviceSettings/SettingsLayout';
import { useDeviceSettings } from '../../deviceSettings/useDeviceSettings';
import { useFilterLife } from '../filters/useFilterLife';

/** The colour of the purifier's panel light, which is the same in all themes. */
const PANEL_YELLOW = '#FFE552';

export function AirPuvraSettingsScreen() {
  const { entity } = useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.AIR_PUVRA_SETTINGS>>().params;
  const { localDeviceId } = entity;
  const { t } = useTranslation();
  // `device` falls back to the record from the route when the hook returns none, so the layout and
  // the separate light row have a record to work with.
  const {
    device = entity,
    information,
    room,
    hasRooms,
    wifi,
    musicSync,
    removal,
  } = useDeviceSettings(entity);
  // These row builders are hooks, including the ones called inside the JSX below. They must run on
  // each render in the same order, so a row that is shown only sometimes has to be left out after
  // its hook has run, as with `room`.
  const ionization = useSwitchRow(
    localDeviceId,
    AIR_PUVRA_IONIZATION_SWITCH_TRAIT_ID,
    t('air_puvra:enable_ionization'),
  );
  const keyTone = useSwitchRow(localDeviceId, AIR_PUVRA_KEY_TONE_TRAIT_ID, t('air_puvra:key_tone'));
  const panel = useSwitchRow(localDeviceId, AIR_PUVRA_PANEL_SWITCH_TRAIT_ID, t('air_puvra:led_light_panel'));
  return (
    <SettingsLayout entity={device}>
      <Section title={t('common:general')}>
        <RowCard
          rows={[
            information,
            useChildLockRow(localDeviceId),
            ionization,
            keyTone,
            ...wifi,
            ...(hasRooms ? [room] : []),
          ]}
        />
      </Section>
      <Section title={t('air_puvra:light_controls')}>
        <RowCard rows={[useSeparateLightRow(device), ...musicSync, panel]}>
          <PanelLight localDeviceId={localDeviceId} />
        </RowCard>
      </Section>
      <Section title={t('air_puvra:timer_and_filter')}>
        <TimerAndFilter entity={entity} />
      </Section>
      <RowCard rows={removal} />
    </SettingsLayout>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.section}>
      <Label secondary text={title} />
      {children}
    </View>
  );
}

/**
 * Builds a row whose toggle is bound to a numeric trait. The trait stands at 0 until a value is
 * known, only an exact 1 counts as on, and a press writes the opposite: 1 becomes 0, and anything
 * else becomes 1. `renderIcon` gets the same state as the toggle, so the icon can't contradict it.
 */
function useSwitchRow(
  localDeviceId: string,
  traitId: string,
  label: string,
  renderIcon?: (isOn: boolean) => ReactNode,
): ListItemProps {
  const [styles] = useTheme(sheet);
  const [value, setValue] = useDeviceState<number>(localDeviceId, traitId, 0);
  const isOn = value === 1;
  return {
    label,
    labelNumberOfLines: 2,
    rightElement: (
      <View style={styles.marked}>
        {renderIcon?.(isOn)}
        <Toggle value={isOn} onChange={() => void setValue(isOn ? 0 : 1)} />
      </View>
    ),
  };
}

function useChildLockRow(localDeviceId: string): ListItemProps {
  const { t } = useTranslation();
  const [, { accent, quiet }] = useTheme(sheet);
  // The callback picks the icon from the current state, so the open lock appears for 0 as well as
  // before a value is known.
  return useSwitchRow(localDeviceId, AIR_PUVRA_CHILD_LOCK_TRAIT_ID, t('air_puvra:child_lock'), (isLocked) =>
    isLocked ? <LockIcon iconColor={accent} /> : <UnLockIcon iconColor={quiet} />,
  );
}

/** Returns the row that makes the purifier's light a separate lamp. The light then no longer shows the air quality. */
function useSeparateLightRow({ localDeviceId, separateDeviceEnabled = false }: DeviceRecord): ListItemProps {
  const { t } = useTranslation();
  // This row needs only the setter, since its toggle shows the flag of the record and not the
  // trait.
  const setAirQualitySwitch = useDeviceStateSetter<number>(
    localDeviceId,
    AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID,
  );
  // `separateDeviceEnabled` is still the old value here. Turning the option on therefore takes the
  // `else` branch, which writes 0 with `on`, and then stores true. Turning it off writes 1 with
  // `off`, which brings the air quality back to the light, and stores false.
  const handleSeparateDevice = () => {
    if (separateDeviceEnabled) void setAirQualitySwitch(1, { les: 'off' });
    else void setAirQualitySwitch(0, { les: 'on' });
    // `AirPuvraAllControlWidget` reads this flag and leaves out its light tab while it is true.
    dispatch(deviceActions.updateDevice({ localDeviceId, separateDeviceEnabled: !separateDeviceEnabled }));
  };
  return {
    label: t('air_puvra:seperate_device_as_light'),
    labelNumberOfLines: 2,
    rightElement: <Toggle value={separateDeviceEnabled} onChange={handleSeparateDevice} />,
  };
}

function PanelLight({ localDeviceId }: { localDeviceId: string }) {
  const { t } = useTranslation();
  const [styles, { brightness, brightnessOff }] = useTheme(sheet);
  // This is the trait that the panel row's toggle writes, so switching the panel also changes the
  // colours of the sliders below it.
  const [isLit] = useDeviceState<number>(localDeviceId, AIR_PUVRA_PANEL_SWITCH_TRAIT_ID, 0);
  const [light, setLight] = useDeviceState<number>(localDeviceId, AIR_PUVRA_PANEL_BRIGHTNESS_TRAIT_ID, 0);
  // Undefined means that no sleep brightness is known, and the second slider is then hidden. The
  // check below tests for a number rather than a truthy value, because 0 is a valid brightness and
  // must keep its slider.
  const [sleepLight, setSleepLight] = useDeviceState<number | undefined>(
    localDeviceId,
    AIR_PUVRA_SLEEP_BRIGHTNESS_TRAIT_ID,
    undefined,
  );
  const knob = isLit === 1 ? brightness : PANEL_YELLOW;
  // Shared by both sliders, so they change their look together. It depends on the panel switch
  // alone and not on either brightness.
  const look = {
    gradientEnd: isLit === 1 ? PANEL_YELLOW : brightnessOff,
    sliderColors: { knob, knobBorder: knob },
  };
  return (
    <View style={styles.panel}>
      <ControlNameContext value={t('air_puvra:led_light_panel')}>
        <BrightnessComponent {...look} value={light} onChange={setLight} />
      </ControlNameContext>
      {typeof sleepLight === 'number' && (
        <ControlNameContext value={t('air_puvra:sleep_mode_light')}>
          <Label text={t('air_puvra:sleep_mode_light')} style={styles.caption} />
          <BrightnessComponent {...look} min={0} value={sleepLight} onChange={setSleepLight} />
        </ControlNameContext>
      )}
    </View>
  );
}

/**
 * Keeps the picker's open state next to the row that opens it. The pet mode timer is a trait in
 * whole minutes, while the picker works with hours and minutes, so the value is converted on the
 * way in and again on saving.
 */
function TimerAndFilter({ entity }: { entity: DeviceRecord }) {
  const { localDeviceId } = entity;
  const { t } = useTranslation();
  const [isPickerOpen, setIsPickerOpen] = useState(false);
  // 0 until a value is known. When the real value arrives, the new `key` remounts the picker,
  // which then starts from that value.
  const [minutes, setMinutes] = useDeviceState<number>(localDeviceId, AIR_PUVRA_PET_MODE_TIMER_TRAIT_ID, 0);
  const { days } = useFilterLife(localDeviceId);
  // Renamed because the picker's initial value uses the singular names. Saving reverses the split:
  // 1 hour and 30 minutes give 1 * 60 + 30 = 90, which the row shows as `90 Min`.
  const { hours: hour, minutes: minute } = convertMinuteToHours(minutes);
  return (
    <>
      <RowCard
        rows={[
          {
            label: t('air_puvra:pet_mode_timer'),
            labelNumberOfLines: 2,
            rightElement: `${minutes} Min`,
            onPress: () => setIsPickerOpen(true),
          },
          {
            label: t('air_puvra:filter_remaining_time'),
            labelNumberOfLines: 2,
            rightElement: `${days} ${t(days > 1 ? 'common:days' : 'common:day')}`,
            onPress: () => navigate(DeviceSettingsRoute.AIR_PUVRA_FILTER_DETAIL, { entity }),
          },
        ]}
      />
      <TimerPickerModal
        key={minutes} // the picker reads its initial value only once
        showPicker={isPickerOpen}
        label={t('air_puvra:pet_mode_timer')}
        initialValue={{ hour, minute }}
        handleBackdropPress={() => setIsPickerOpen(false)}
        onSave={(time) => void setMinutes(time.hour * 60 + time.minute)}
      />
    </>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  section: { gap: size.s },
  marked: { flexDirection: 'row', alignItems: 'center', gap: size.s },
  panel: { gap: size.m, paddingHorizontal: size.l, paddingBottom: size.l },
  caption: { marginTop: size.s },
}));
