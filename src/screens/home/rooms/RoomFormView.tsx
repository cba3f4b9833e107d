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
  /** The room to edit, as it is stored. */
  room?: Room;
  /** What the new name is asked for with. */
  texts: { headline: string; name: string; placeholder: string };
  onSave(values: NamedMembers): void;
}

export function RoomFormView({ icon, room, texts, onSave }: RoomFormViewProps) {
  const taken = new Set(getAllDevicesInRooms(useSelector(getRooms)));
  /** A device is in one room at most. */
  const isFree = ({ localDeviceId }: DeviceRef) =>
    !taken.has(localDeviceId) || (room !== undefined && holdsDevice(room, localDeviceId));
  return (
    <MembersForm
      texts={{
        overline: 'room:overline',
        devices: 'room:edit:select_devices',
        leftOut: 'room:edit:in_other_rooms',
        ...texts,
      }}
      initialValues={room}
      icon={<IconButton icon={icon} room={room} />}
      isOffered={isFree}
      // Another phone may have put a ticked device into another room meanwhile.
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
