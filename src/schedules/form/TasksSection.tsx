import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { leaveTasks } from '#/control/removeDevice';
import { findTask } from '#/control/routines/slotPuts';
import { useGoneDevices } from '#/control/useGoneDevices';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { sameData } from '#/core/sameData';
import { getDeviceList } from '#/devices/devicesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { Box } from '#/ui/Box';
import { useFormContext } from '#/ui/forms/formContext';
import { Label } from '#/ui/Label';
import { Link } from '#/ui/Link';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TaskItem } from '../TaskItem';

interface TasksSectionProps {
  overline: string;
  /** "routine" where every device needs a free slot. */
  mainRoute?: 'routine';
}

const devicesOf = (tasks: readonly ScheduleTask[]) => tasks.flatMap(({ devices }) => devices);

/** The tasks of the form around it, in its field "tasks". */
export function TasksSection({ overline, mainRoute }: TasksSectionProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { values, setFieldValue } = useFormContext();
  const tasks = values.tasks as ScheduleTask[];
  const devices = useSelector(getDeviceList);
  /** A room brings along devices that its task says nothing to. */
  const findTasked = (tasks: readonly ScheduleTask[]) =>
    devices.filter((device) => findTask({ tasks }, device)).map(({ localDeviceId }) => localDeviceId);
  const tasked = findTasked(tasks);
  const free = devices.filter(
    ({ localDeviceId, openSlotCount }) =>
      !tasked.includes(localDeviceId) && !(mainRoute && openSlotCount === 0),
  );

  // Another phone may change the tasks while an editor is open over the form.
  const latest = useRef(tasks);
  latest.current = tasks;
  const setTasks = (next: readonly ScheduleTask[]) =>
    setFieldValue(
      'tasks',
      next.filter(({ devices }) => devices.length > 0),
    );
  useGoneDevices(devicesOf(tasks), (id) => setTasks(leaveTasks(tasks, id)));

  /** Puts the new tasks, or none, in the place of the old one; at the end when that is gone. */
  const replace = (task: ScheduleTask, ...by: ScheduleTask[]) => {
    const place = latest.current.findIndex((other) => sameData(other, task));
    setTasks(place < 0 ? [...latest.current, ...by] : latest.current.toSpliced(place, 1, ...by));
  };
  const edit = (task: ScheduleTask) =>
    navigate(ModalRoute.EDIT_TASK, {
      task,
      handleSubmitTask: (changed) => replace(task, changed),
      handleRemoveTask: () => replace(task),
      alreadyTaskedDevices: findTasked(tasks.filter((other) => other !== task)).filter(
        (id) => !task.devices.includes(id),
      ),
      mainRoute,
      header: { overline, headline: t('tasks:edit_task') },
    });
  const add = () =>
    navigate(ModalRoute.EDIT_TASK, {
      handleSubmitTask: (task) => setTasks([...latest.current, task]),
      alreadyTaskedDevices: tasked,
      mainRoute,
      header: { overline },
    });

  return (
    <View style={styles.section}>
      {tasks.length === 0 && (
        <Box style={styles.empty}>
          <Label small text={t('tasks:empty_list')} />
        </Box>
      )}
      {tasks.map((task, index) => (
        <TaskItem
          key={`${index} of ${tasks.length}`}
          task={task}
          onPress={() => edit(task)}
          handleRemoveTask={() => replace(task)}
        />
      ))}
      <Label small text={`${t('tasks:available_devices')}: ${free.length}`} style={styles.centred} />
      {free.length > 0 && <Link text={t('tasks:add_new_task')} onPress={add} containerStyle={styles.more} />}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  section: { gap: size.m },
  empty: { justifyContent: 'center' },
  centred: { textAlign: 'center' },
  more: { alignItems: 'center' },
}));
