import { useTranslation } from 'react-i18next';
import { Image } from 'react-native';
import Toast from 'react-native-toast-message';
import { useSelector } from 'react-redux';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { getDeviceById, UpdateState } from '#/devices/devicesSlice';
import { CircularProgress, VIcon } from '#/icons';
import { getAppPicture } from '#/icons/appPictures';
import { AnimatedIcon } from '#/ui/AnimatedIcon';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { CircularActivityIndicator } from '#/ui/CircularActivityIndicator';
import { OverlayContainer } from '#/ui/OverlayContainer';
import { Touchable } from '#/ui/Touchable';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { wasTried } from '../engine/updateInfo';
import { isWaiting, type QueueItem, useDeviceUpdateQueue, useUpdateQueueStore } from '../updateQueueStore';
import { WarningIcon } from './updateIcons';

const RING = { radius: 12, strokeWidth: 2 };
const CHECK = { width: 24, height: 24 };

/** Shows the progress of a device's update, or lets the user select the device for updating. */
export function CircularDownloadToggle({ id }: { id: string }) {
  const [, { accent, brightness }] = useTheme(defaultStyleSheetFactory);
  const device = useSelector(getDeviceById(id));
  const item = useDeviceUpdateQueue(id);
  if (!device || !item) return null;
  const { updateState } = device;
  if (updateState === UpdateState.Installing) return <CircularActivityIndicator {...RING} color={accent} />;
  if (updateState === UpdateState.Downloading)
    return (
      <CircularProgress
        {...RING}
        percentage={20}
        activeCircleColor={accent}
        inactiveCircleColor={brightness}
      />
    );
  if (updateState === UpdateState.Installed && !isWaiting(item))
    return <Image source={getAppPicture('util_check')} style={CHECK} tintColor={accent} />;
  const hasFailed =
    updateState === UpdateState.Error && item.updates.some((update) => wasTried(device, update));
  return <SelectionRing item={item} name={device.name} hasFailed={hasFailed} />;
}

interface SelectionRingProps {
  item: QueueItem;
  name: string | undefined;
  hasFailed: boolean;
}

/** If the device isn't connected, a warning icon explains this when pressed. */
function SelectionRing({ item: { localDeviceId, isSelected }, name, hasFailed }: SelectionRingProps) {
  const { t } = useTranslation();
  const [, { accent, quiet }] = useTheme(defaultStyleSheetFactory);
  const { toggleQueueItemSelection } = useUpdateQueueStore.getState();
  if (useDeviceConnectionStatus(localDeviceId) !== ConnectionStatus.connected) {
    const warning = { text1: t('common:warning'), text2: t('update:disconnected') };
    return (
      <AnimatedIcon
        reach={9}
        pressedScale={0.3}
        friction={3}
        accessibilityLabel={warning.text2}
        onPress={() => Toast.show({ type: CUSTOM_TOAST_VARIANTS.WARNING, ...warning })}
      >
        <WarningIcon width={26} height={26} iconColor={accent} />
      </AnimatedIcon>
    );
  }
  return (
    <Touchable
      reach={8}
      accessibilityLabel={name}
      selected={isSelected}
      onPress={() => toggleQueueItemSelection(localDeviceId)}
    >
      <OverlayContainer
        back={
          <CircularProgress
            {...RING}
            percentage={hasFailed ? 0 : 100}
            activeCircleColor={isSelected ? accent : quiet}
            inactiveCircleColor={quiet}
          />
        }
        front={isSelected && <VIcon iconColor={accent} />}
      />
    </Touchable>
  );
}
