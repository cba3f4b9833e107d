import { useState } from 'react';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getTimers } from '#/devices/schedules/timersSlice';
import { countDevices } from '../form/countDevices';
import { ScheduleList } from '../ScheduleList';
import { TimerItem } from './TimerItem';

export function TimersListView() {
  // Only one timer can be started or stopped at a time.
  const [isDisabled, setIsDisabled] = useState(false);
  return (
    <ScheduleList
      items={useSelector(getTimers)}
      renderRow={(timer) => (
        <TimerItem
          timer={timer}
          isDisabled={isDisabled}
          setIsDisabled={setIsDisabled}
          onPress={() =>
            navigate(ModalRoute.EDIT_TIMER, { timerId: timer.id, deviceCount: countDevices(timer.tasks) })
          }
        />
      )}
    />
  );
}
