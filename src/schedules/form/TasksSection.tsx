import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { removeFromTasks } from '#/control/removeDevice';
import { findTask } from '#/control/routines/slotPuts';
import { useRemovedDevices } from '#/control/useRemovedDevices';
import { isDeepEqual } from '#/core/isDeepEqual';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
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
  /** If set, devices without a free slot for routines can't be chosen. */
  mainRoute?: 'routine';
}

const devicesOf = (tasks: readonly ScheduleTask[]) => tasks.flatMap(({ devices }) => devices);

/** Lists the tasks of the surrounding form, which are in its field "tasks", and lets the user edit them. */
export function TasksSection({ overline, mainRoute }: TasksSectionProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { values, setFieldValue } = useFormContext();
  const tasks = values.tasks as ScheduleTask[];
  const devices = useSelector(getDeviceList);
  /** Returns the devices that tasks control. Tasks can also contain devices of other types, added with their room. */
  const findControlledDevices = (tasks: readonly ScheduleTask[]) =>
    devices.filter((device) => findTask({ tasks }, device)).map(({ localDeviceId }) => localDeviceId);
  const controlled = findControlledDevices(tasks);
  const available = devices.filter(
    ({ localDeviceId, openSlotCount }) =>
      !controlled.includes(localDeviceId) && !(mainRoute && openSlotCount === 0),
  );

  // The latest tasks. Another phone may change them while an editor is open over the form.
  const latest = useRef(tasks);
  latest.current = tasks;
  const setTasks = (next: readonly ScheduleTask[]) =>
    setFieldValue(
      'tasks',
      next.filter(({ devices }) => devices.length > 0),
    );
  useRemovedDevices(devicesOf(tasks), (id) => setTasks(removeFromTasks(tasks, id)));

  /** Replaces a task with any number of new ones. They are added at the end if the old task no longer exists. */
  const replace = (task: ScheduleTask, ...replacements: ScheduleTask[]) => {
    const index = latest.current.findIndex((other) => isDeepEqual(other, task));
    setTasks(
      index < 0 ? [...latest.current, ...replacements] : latest.current.toSpliced(index, 1, ...replacements),
    );
  };
  const edit = (task: ScheduleTask) =>
    navigate(ModalRoute.EDIT_TASK, {
      task,
      handleSubmitTask: (changed) => replace(task, changed),
      handleRemoveTask: () => replace(task),
      alreadyTaskedDevices: findControlledDevices(tasks.filter((other) => other !== task)).filter(
        (id) => !task.devices.includes(id),
      ),
      mainRoute,
      header: { overline, headline: t('tasks:edit_task') },
    });
  const add = () =>
    navigate(ModalRoute.EDIT_TASK, {
      handleSubmitTask: (task) => setTasks([...latest.current, task]),
      alreadyTaskedDevices: controlled,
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
      <Label small text={`${t('tasks:available_devices')}: ${available.length}`} style={styles.centred} />
      {available.length > 0 && (
        <Link text={t('tasks:add_new_task')} onPress={add} containerStyle={styles.more} />
      )}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  section: { gap: size.m },
  empty: { justifyContent: 'center' },
  centred: { textAlign: 'center' },
  more: { alignItems: 'center' },
}));
