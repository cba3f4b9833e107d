import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { type DeviceRef, holdsDevice } from '#/devices/deviceRef';
import { getAllDevicesInRooms, getRooms, type Room } from '#/devices/roomsSlice';
import { RoundIcon } from '#/ui/RoundIcon';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { MembersForm, type NamedMembers } from '../MembersForm';

interface RoomFormViewProps {
  icon: string;
  /** Missing for a new room. */
  room?: Room;
  /** Translation keys of the headline and the name field. */
  texts: { headline: string; name: string; placeholder: string };
  onSave(values: NamedMembers): void;
}

export function RoomFormView({ icon, room, texts, onSave }: RoomFormViewProps) {
  const taken = new Set(getAllDevicesInRooms(useSelector(getRooms)));
  /** Whether a device is in no other room. A device can be in only one. */
  const isFree = ({ localDeviceId }: DeviceRef) =>
    !taken.has(localDeviceId) || (room !== undefined && holdsDevice(room, localDeviceId));
  return (
    <MembersForm
      texts={{
        overline: 'room:overline',
        devices: 'room:edit:select_devices',
        hiddenDevicesHint: 'room:edit:in_other_rooms',
        ...texts,
      }}
      initialValues={room}
      icon={<IconButton icon={icon} room={room} />}
      isOffered={isFree}
      // Another phone may have moved a ticked device to another room in the meantime.
      onSave={({ name, devices }) => onSave({ name, devices: devices.filter(isFree) })}
    />
  );
}

function IconButton({ icon, room }: Pick<RoomFormViewProps, 'icon' | 'room'>) {
  const { t } = useTranslation();
  const [styles, { icon: colors }] = useTheme(sheet);
  const { navigate } = useNavigation<NavigationProp<AppScreens>>();
  return (
    <Touchable
      accessibilityLabel={icon}
      accessibilityHint={t('spoken:room_icons')}
      onPress={() => navigate(ModalRoute.ROOM_SELECT_ICON, { icon, room })}
      style={styles.icon}
    >
      <RoundIcon
        secondary
        icon={icon}
        wrapperSize={96}
        iconSize={64}
        iconColor={colors.border}
        iconFillColor={colors.fill}
      />
    </Touchable>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  icon: { alignSelf: 'center', borderRadius: 48, marginBottom: size.l },
}));
