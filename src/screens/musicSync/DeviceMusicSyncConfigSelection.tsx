/*
 * Shows a form for the port and channel at which a device receives Music Sync. The device's mode
 * decides which fields appear and whether they can be edited. Submitted values are merged into the
 * device's config, which is then sent as a whole.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { z } from 'zod';
import { useExternalConfig } from '#/control/useExternalConfig';
import { getMusicSyncMode, type MusicSyncMode, MusicSyncModes } from '#/devices/externalConfig';
import { AppForm } from '#/ui/forms/AppForm';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { portSchema } from './portSchema';

type Field = 'port' | 'channel';

const labels: Record<Field, string> = {
  port: 'music_sync:music_sync_network_broadcast_port',
  channel: 'music_sync:music_sync_network_broadcast_channel',
};

/**
 * While the mode is off, both fields stay visible but can't be edited.
 */
const forms: Record<MusicSyncMode, { fields: Field[]; editable: boolean }> = {
  [MusicSyncModes.E131]: { fields: ['port', 'channel'], editable: true },
  [MusicSyncModes.UDP]: { fields: ['port'], editable: true },
  [MusicSyncModes.OFF]: { fields: ['port', 'channel'], editable: false },
};

export function DeviceMusicSyncConfigSelection({ localDeviceId }: { localDeviceId: string }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [external, setExternal] = useExternalConfig(localDeviceId);
  const mode = getMusicSyncMode(external);
  const { fields, editable } = forms[mode];
  // Builds an object with one entry per visible field. The initial values and the schema both come
  // from it, so their keys match: in UDP mode, both have just `port`.
  const mapFields = <Value,>(value: (field: Field) => Value) =>
    Object.fromEntries(fields.map((field) => [field, value(field)]));

  // The spread keeps what the form doesn't show, such as the mode, or the channel in UDP mode.
  // Nothing is sent until the device's config is known.
  const handleConfigSubmit = (values: Partial<Record<Field, number>>) =>
    external && void setExternal({ ...external, ...values });
  // The key makes React build a new form when the mode changes, so that values and errors of the
  // previous mode's fields don't linger.
  return (
    <AppForm
      key={mode}
      initialValues={mapFields((field) => String(external?.[field] ?? ''))}
      validationSchema={z.object(mapFields((field) => portSchema(t(`${labels[field]}_required`))))}
      validateOnMount
      onSubmit={handleConfigSubmit}
    >
      <View style={styles.fields}>
        {fields.map((field) => (
          <AppFormInput
            key={field}
            name={field}
            label={t(labels[field])}
            placeholder=""
            keyboardType="numeric"
            returnKeyType="done"
            submitOnEnter
            editable={editable}
          />
        ))}
      </View>
    </AppForm>
  );
}

const sheet = createThemedStyles(({ size }) => ({ fields: { gap: size.l } }));
