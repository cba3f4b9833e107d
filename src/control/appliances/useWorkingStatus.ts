/*
 * Turns the status a vacuum reports into a translated text. The hook reads two fields of the
 * connection state, and a pure function picks the text key from them, so the choice can be tested
 * without React.
 */
import { useTranslation } from 'react-i18next';
import { useConnectionState } from '#/communication/connections/connectionReaders';
import { CleaningStatus, VacuumCleanerWorkingStatus as Status } from '#/devices/vacuum';

type StatusText = 'standby' | 'charging' | 'docking' | 'error' | 'cleaning';

/**
 * Only statuses whose text doesn't depend on `cleaning` belong here. An entry for an ambiguous
 * status would never be reached.
 */
const texts: Record<number, StatusText> = {
  [Status.CHARGING]: 'charging',
  [Status.CHARGING_DC]: 'charging',
  [Status.DOCKING]: 'docking',
  [Status.ERROR]: 'error',
};

/**
 * The statuses that vacuums report both while cleaning and while standing still. The property `cleaning` shows which of
 * the two is true.
 */
const ambiguousStatuses: readonly unknown[] = [
  Status.STANDBY,
  Status.CLEANING,
  Status.CLEANING_AUTO,
  Status.CLEANING_RANDOM,
  Status.CLEANING_SROOM,
  Status.CLEANING_EDGE,
  Status.CLEANING_SPOT,
];

export function getStatusText(workingStatus: unknown, cleaning: unknown): StatusText {
  if (ambiguousStatuses.includes(workingStatus))
    return cleaning === CleaningStatus.ON ? 'cleaning' : 'standby';
  // Unknown and missing statuses count as standby, so the translation key is always one of the
  // five texts.
  return texts[Number(workingStatus)] ?? 'standby';
}

export function useWorkingStatus(localDeviceId: string): [workingStatus: unknown, text: string] {
  const { t } = useTranslation();
  const workingStatus = useConnectionState(localDeviceId, 'workingstatus');
  const cleaning = useConnectionState(localDeviceId, 'cleaning');
  return [workingStatus, t(`vacuum:status_info:${getStatusText(workingStatus, cleaning)}`)];
}
