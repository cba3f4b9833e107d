import { useSelector } from 'react-redux';
import {
  appActions,
  getAllowMultipleVirtualDeviceConnections,
  getSkipAP,
  getSkipFWUpdate,
} from '#/core/appSlice';
import { RowCard } from '#/ui/RowCard';
import { useActions } from '#/ui/useActions';
import { SettingsFrame } from '../settings/SettingsFrame';
import { adminHeading } from './adminHeading';
import { toggleRow } from './toggleRow';

const { setSkipAP, setSkipFWUpdate, setAllowMultipleVirtualDeviceConnections } = appActions;

export function VirtualDeviceScreen() {
  const [changeSkipAP, changeSkipUpdate, changeAllowMultiple] = useActions([
    setSkipAP,
    setSkipFWUpdate,
    setAllowMultipleVirtualDeviceConnections,
  ]);
  return (
    <SettingsFrame {...adminHeading('Virtual Device')}>
      <RowCard
        rows={[
          toggleRow('Skip Access Point Connection?', useSelector(getSkipAP), changeSkipAP),
          toggleRow('Skip Automatic Update?', useSelector(getSkipFWUpdate), changeSkipUpdate),
          toggleRow(
            'Allow multiple virtual device?',
            useSelector(getAllowMultipleVirtualDeviceConnections),
            changeAllowMultiple,
          ),
        ]}
      />
    </SettingsFrame>
  );
}
