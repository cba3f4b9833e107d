import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { removeRoom } from '#/control/removeRoom';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { type DeviceSettingsRoute, ModalRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { useLast } from '#/core/useLast';
import { type DeviceGroup, deviceGroupActions, getDeviceGroupById } from '#/devices/deviceGroupsSlice';
import { type FadeSetting, getDevices } from '#/devices/devicesSlice';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { FADE_TRAIT_ID } from '#/devices/products/traitIds';
import { useDeviceGroupFeatures } from '#/devices/products/useDeviceFeatures';
import { getRoomById, type Room, roomActions } from '#/devices/roomsSlice';
import { RowCard } from '#/ui/RowCard';
import { useFadeRows } from './FadeRows';
import { SettingsLayout } from './SettingsLayout';

interface PlaceSettingsProps {
  place: Room | DeviceGroup | undefined;
  texts: { edit: string; fade: Record<keyof FadeSetting, string>; remove: string; confirmation: string };
  edit(): void;
  setFade(fade: FadeSetting): void;
  remove(): void;
}

function PlaceSettings({ place, texts, edit, setFade, remove }: PlaceSettingsProps) {
  const { t } = useTranslation();
  const devices = useSelector(getDevices);
  const members = place?.devices.flatMap(({ localDeviceId }) => devices[localDeviceId] ?? []) ?? [];
  const lights = members.filter(isLight);
  const canFade = useDeviceGroupFeatures(lights, FADE_TRAIT_ID);
  const { in: fadeIn = 0, out = 0 } = place?.temp_fade ?? {};
  const fade = useFadeRows({
    entityName: place?.name,
    labels: texts.fade,
    fade: { in: fadeIn, out },
    onChange: (direction, duration) => setFade({ in: fadeIn, out, [direction]: duration }),
  });
  if (!place) return <SettingsLayout entity={{}}>{null}</SettingsLayout>;
  return (
    <SettingsLayout entity={place}>
      <RowCard rows={[{ label: texts.edit, onPress: edit }, ...(canFade ? fade.rows : [])]} />
      <RowCard
        rows={[
          {
            label: texts.remove,
            destructive: true,
            confirmationTitle: place.name || t('device_group:remove:default_name'),
            confirmationMessage: texts.confirmation,
            onPress: remove,
          },
        ]}
      />
      {fade.pickers}
    </SettingsLayout>
  );
}

export function RoomSettingsScreen() {
  const { entityId: id } = useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.ROOM_SETTINGS>>().params;
  const { t } = useTranslation();
  const room = useLast(useSelector(getRoomById(id)));
  return (
    <PlaceSettings
      place={room}
      texts={{
        edit: t('room:edit:room'),
        fade: { in: t('room:settings:fade_in'), out: t('room:settings:fade_out') },
        remove: t('room:edit:remove_room'),
        confirmation: t('room:confirm_text'),
      }}
      edit={() => navigate(ModalRoute.ROOM_EDIT, { room })}
      setFade={(temp_fade) => dispatch(roomActions.updateRoom({ id, temp_fade }))}
      remove={() => removeRoom(id)}
    />
  );
}

export function DeviceGroupSettingsScreen() {
  const { entityId: id } =
    useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.GROUP_SETTINGS>>().params;
  const { t } = useTranslation();
  const group = useLast(useSelector(getDeviceGroupById(id)));
  return (
    <PlaceSettings
      place={group}
      texts={{
        edit: t('device_group:edit:headline'),
        fade: { in: t('device_group:settings:fade_in'), out: t('device_group:settings:fade_out') },
        remove: t('device_group:remove:cta'),
        confirmation: t('device_group:remove:confirm_text'),
      }}
      edit={() => navigate(ModalRoute.EDIT_DEVICE_GROUP, { id })}
      setFade={(temp_fade) =>
        group && dispatch(deviceGroupActions.updateDeviceGroup({ ...group, temp_fade }))
      }
      remove={() => dispatch(deviceGroupActions.removeDeviceGroup(id))}
    />
  );
}
