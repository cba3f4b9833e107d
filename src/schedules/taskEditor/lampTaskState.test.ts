import { expect, it } from 'vitest';
import { automationWith, taskWith } from '../testing/editedRecords';
import { generateLampInitialState, type LampTaskState } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

// In an editor, users choose what lamps do. When it opens, its fields have the values that were saved.

const {
  EDIT_TASK: TASK,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_ACTION: ACTION,
} = TaskEditLocation;

/** The editors offer one colour and one white. */
const red = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const white = { id: 502, kelvin: 4000, label: { en: 'White', de: 'Weiß' } };
const NO_SCENE = 0;

/** In automations, the brightness is only used if the user switches it on. Then it starts with 50 %. */
const newTrigger = { power: true, brightness: 50, brightnessActive: false };
/** Only other apps use `option`. This one has a default, which it doesn't save. */
const newAction = {
  ...newTrigger,
  fadeIn: 0,
  fadeOut: 0,
  option: { offset: '60', status: 'off' },
  optionActive: false,
};

interface Opened {
  editor: TaskEditLocation;
  saved: TaskEditParams;
  fields: LampTaskState;
}

it.each<[string, Opened]>([
  [
    'a new task is set to "on" and 50 %',
    { editor: TASK, saved: {}, fields: { power: true, brightness: 50 } },
  ],
  [
    'a task keeps its values',
    {
      editor: TASK,
      saved: taskWith({ lampTask: { power: true, brightness: 30, sceneId: 105 } }),
      fields: { power: true, brightness: 30, sceneId: 105 },
    },
  ],
  [
    'a task that switches lamps off has 50 % ready, for users who change "off" to "on"',
    {
      editor: TASK,
      saved: taskWith({ lampTask: { power: false, brightness: 0, sceneId: NO_SCENE } }),
      fields: { power: false, brightness: 50 },
    },
  ],

  // A trigger starts an automation as soon as lamps have a certain state, for example "off".
  [
    'a trigger keeps its brightness',
    {
      editor: TRIGGER,
      saved: automationWith({ status: 'on', brightness: { percentage: 7 } }),
      fields: { ...newTrigger, brightness: 7, brightnessActive: true },
    },
  ],
  [
    'a trigger without a brightness gets none',
    { editor: TRIGGER, saved: automationWith({ status: 'on' }), fields: newTrigger },
  ],
  [
    'a trigger for "off" keeps its brightness ready',
    {
      editor: TRIGGER,
      saved: automationWith({ status: 'off', brightness: { percentage: 7 } }),
      fields: { power: false, brightness: 7, brightnessActive: true },
    },
  ],
  [
    'a trigger keeps its colour',
    {
      editor: TRIGGER,
      saved: automationWith({ status: 'on', color: { red: 255, green: 0, blue: 0 } }),
      fields: { ...newTrigger, colorId: red.id },
    },
  ],
  [
    'a trigger loses an invalid colour',
    {
      editor: TRIGGER,
      saved: automationWith({ status: 'on', color: { red: -1, green: 0, blue: 0 } }),
      fields: newTrigger,
    },
  ],
  [
    'a trigger keeps its white',
    {
      editor: TRIGGER,
      saved: automationWith({ status: 'on', temperature: 4000 }),
      fields: { ...newTrigger, temperatureId: white.id },
    },
  ],
  [
    'a trigger is set to "on" if another app has saved an empty state',
    { editor: TRIGGER, saved: automationWith({}), fields: newTrigger },
  ],
  [
    'a trigger is set to "on" if another app has saved the state `null`',
    {
      editor: TRIGGER,
      saved: { trigger: { device: { entityInfo: [], service: { deviceType: 'light', state: null } } } },
      fields: newTrigger,
    },
  ],
  [
    'a trigger is set to "on" if another app has saved no state',
    { editor: TRIGGER, saved: { trigger: { device: { entityInfo: [] } } }, fields: newTrigger },
  ],

  [
    'an action keeps the time in which lamps fade out',
    {
      editor: ACTION,
      saved: automationWith({ status: 'off', fade: { out: 300 } }),
      fields: { ...newAction, power: false, fadeOut: 300 },
    },
  ],
  [
    'an action without a brightness gets none',
    { editor: ACTION, saved: automationWith({ status: 'on' }), fields: newAction },
  ],
  [
    'an action keeps its `option`',
    {
      editor: ACTION,
      saved: automationWith({ status: 'on', option: { offset: '5', status: 'off' } }),
      fields: { ...newAction, option: { offset: '5', status: 'off' }, optionActive: true },
    },
  ],
])('%s', (_, { editor, saved, fields }) => {
  expect(generateLampInitialState(editor, saved, [red], [white])).toEqual(fields);
});
