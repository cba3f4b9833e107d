import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { leaveTasks } from '#/control/removeDevice';
import { useGoneDevices } from '#/control/useGoneDevices';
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
  const tasked = devicesOf(tasks);
  const free = useSelector(getDeviceList).filter(
    ({ localDeviceId, openSlotCount }) =>
      !tasked.includes(localDeviceId) && !(mainRoute && openSlotCount === 0),
  );

  const setTasks = (next: readonly ScheduleTask[]) =>
    setFieldValue(
      'tasks',
      next.filter(({ devices }) => devices.length > 0),
    );
  useGoneDevices(tasked, (id) => setTasks(leaveTasks(tasks, id)));

  const edit = (task: ScheduleTask) => {
    const others = tasks.filter((other) => other !== task);
    const handleRemoveTask = () => setTasks(others);
    navigate(ModalRoute.EDIT_TASK, {
      task,
      handleSubmitTask: (changed) => setTasks(tasks.map((other) => (other === task ? changed : other))),
      handleRemoveTask,
      alreadyTaskedDevices: devicesOf(others),
      mainRoute,
      header: { overline, headline: t('tasks:edit_task') },
    });
  };
  const add = () =>
    navigate(ModalRoute.EDIT_TASK, {
      handleSubmitTask: (task) => setTasks([...tasks, task]),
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
          key={index}
          task={task}
          onPress={() => edit(task)}
          handleRemoveTask={() => setTasks(tasks.filter((other) => other !== task))}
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
