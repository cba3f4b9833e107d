import { Route } from '#/core/navigation/routes';
import { type LazyScreen, lazyScreen } from '#/ui/navigation/lazyScreen';

interface SchedulePage {
  route: string;
  title: string;
  screen: LazyScreen;
}

/** The pages, in the order of their tabs. The first one is open at the start. */
export const schedulePages: readonly SchedulePage[] = [
  {
    route: Route.AUTOMATION,
    title: 'automation:title',
    screen: lazyScreen(() => import('#/schedules/automations/AutomationScreen'), 'AutomationScreen'),
  },
  {
    route: Route.ROUTINES,
    title: 'routine:title',
    screen: lazyScreen(() => import('#/schedules/routines/RoutinesScreen'), 'RoutinesScreen'),
  },
  {
    route: Route.TIMERS,
    title: 'timer:timer',
    screen: lazyScreen(() => import('#/schedules/timers/TimersScreen'), 'TimersScreen'),
  },
];
