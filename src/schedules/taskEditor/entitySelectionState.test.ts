import { describe, expect, it } from 'vitest';
import { openTask } from '../testing/selectionEditors';
import { lampActions } from './lampTaskState';

// A task says what some devices do. When a user opens it, its editor selects these devices and their rooms.

it('the editor of a new task selects nothing', () => {
  const editor = openTask({ rooms: { lounge: ['desk lamp'] } });
  expect(editor.getSelection()).toEqual({ devices: [], rooms: [] });
});

describe('the editor of a task', () => {
  it('selects the devices and rooms of the task', () => {
    const editor = openTask({
      rooms: { lounge: ['desk lamp', 'floor lamp'] },
      task: { devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] },
    });
    expect(editor.getSelection()).toEqual({ devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] });
  });

  it('doesn’t select rooms that aren’t in the task, even if their devices are', () => {
    const editor = openTask({
      rooms: { lounge: ['desk lamp'], office: ['desk lamp'] },
      task: { devices: ['desk lamp'], rooms: ['lounge'] },
    });
    expect(editor.getSelection()).toEqual({ devices: ['desk lamp'], rooms: ['lounge'] });
  });

  it('no longer selects a room once it has a lamp that isn’t in the task', () => {
    const editor = openTask({
      rooms: { lounge: ['desk lamp', 'floor lamp'] },
      task: { devices: ['desk lamp'], rooms: ['lounge'] },
    });
    expect(editor.getSelection()).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('selects a room without its vacuum if the task is for lamps', () => {
    const editor = openTask({
      rooms: { hall: ['desk lamp', 'vacuum'] },
      task: { devices: ['desk lamp'], rooms: ['hall'] },
    });
    expect(editor.getSelection()).toEqual({ devices: ['desk lamp'], rooms: ['hall'] });
  });

  it('no longer selects a room once all its lamps have been moved elsewhere', () => {
    const editor = openTask({
      rooms: { hall: ['vacuum'] },
      task: { devices: ['desk lamp'], rooms: ['hall'] },
    });
    expect(editor.getSelection()).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('doesn’t select removed rooms', () => {
    const editor = openTask({ task: { devices: ['desk lamp'], rooms: ['removed room'] } });
    expect(editor.getSelection()).toEqual({ devices: ['desk lamp'], rooms: [] });
  });
});

// Another phone has just set up a new lamp, and added it to the task. This phone doesn't know the lamp yet. It can't
// show it as selected, but mustn't remove it from the task either.
describe('a lamp that only another phone knows', () => {
  const task = { devices: ['new lamp', 'desk lamp'] };

  it('is kept separately from the selected devices', () => {
    const editor = openTask({ task });
    expect(editor.getSelection()).toEqual({
      devices: ['desk lamp'],
      rooms: [],
      unknownDevices: ['new lamp'],
    });
  });

  it('is still kept if the user only changes the brightness', () => {
    const editor = openTask({ task });
    editor.dispatch(lampActions.setBrightness(50));
    expect(editor.getSelection()).toEqual({
      devices: ['desk lamp'],
      rooms: [],
      unknownDevices: ['new lamp'],
    });
  });

  it('is no longer kept if the user selects a vacuum, because that replaces all devices of the task', () => {
    const editor = openTask({ task });
    editor.selectDevice('vacuum');
    expect(editor.getSelection()).toEqual({ devices: ['vacuum'], rooms: [] });
  });

  it('can have the id "constructor", although every JavaScript object has a property with this name', () => {
    const editor = openTask({ task: { devices: ['constructor'] } });
    expect(editor.getSelection()).toEqual({ devices: [], rooms: [], unknownDevices: ['constructor'] });
  });
});
