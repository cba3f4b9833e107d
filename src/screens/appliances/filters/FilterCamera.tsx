import { useIsFocused } from '@react-navigation/native';
import { useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { type FilterScan, useFilterScan } from '#/control/appliances/useFilterScan';
import { warnS } from '#/core/logging/log';
import { getAppState, onAppStateChange } from '#/platform/appState';
import { Camera } from '#/platform/camera';

interface FilterCameraProps {
  localDeviceId: string;
  onResult(result: FilterScan): void;
}

/** Looks for the code of a filter and has the cloud bind it to the purifier. It rests while nobody looks. */
export function FilterCamera({ localDeviceId, onResult }: FilterCameraProps) {
  const isFocused = useIsFocused();
  const isInFront = useSyncExternalStore(onAppStateChange, getAppState) === 'active';
  const { isBusy, scan } = useFilterScan(localDeviceId);
  return (
    <View style={{ height: 300, borderRadius: 20, overflow: 'hidden' }}>
      <Camera
        isActive={isFocused && isInFront && !isBusy}
        onError={(error) => warnS('FilterCamera', 'The camera failed', error)}
        onCodes={async (codes) => {
          const result = await scan(codes);
          if (result) onResult(result);
        }}
      />
    </View>
  );
}
