import { useState } from 'react';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getTimers } from '#/devices/schedules/timersSlice';
import { countDevices } from '../form/countDevices';
import { ScheduleList } from '../ScheduleList';
import { TimerItem } from './TimerItem';

export function TimersListView() {
  // Disables all start and stop buttons while a timer is being started or stopped.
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
