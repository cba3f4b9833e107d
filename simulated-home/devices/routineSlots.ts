import type { HomeClock } from '../clock.ts';
import type { UtcOffset } from '../timezone.ts';
import { nextRun, parseScript, type Script, type Step } from './commandScript.ts';

/** A stored script, in the form that survives a restart. */
export interface StoredSlot {
  id: number;
  scene: string;
  commands: string;
  /** The time at which a countdown ends. Missing for other scripts. */
  due?: number;
}

interface Slot extends StoredSlot {
  script: Script;
  cancel: () => void;
}

interface Playing {
  id: number;
  scene: string;
  cancel: () => void;
}

export interface RoutineSlotsOptions {
  clock: HomeClock;
  /** The number of slots for routines and timers. The scene has a slot of its own. */
  max: number;
  /** Some devices always use UTC. */
  utcOffset: UtcOffset;
  stored: readonly StoredSlot[];
  run: (step: Step) => void;
  /** Called when a scene starts, or with null when it has ended. */
  onScene: (scene: string | null) => void;
  onChange: (slots: StoredSlot[]) => void;
}

/** The slot for effects and scenarios. They only run on request and don't take up a routine's slot. */
const SCENE_SLOT = 0;

/** Whether this is the id of a scene. Scripts without a scene have "0" or an empty string instead. */
const isScene = (scene: unknown) => Number(scene) > 0;

/** Commands for light colours, pauses and loops. None of them changes the state that the device reports. */
const SILENT_WORDS = new Set(['5ch', 'p', 'l']);

/** The scripts that a device stores and runs on its own. */
export class RoutineSlots {
  #options: RoutineSlotsOptions;
  #slots = new Map<number, Slot>();
  #playing: Playing | null = null;

  constructor(options: RoutineSlotsOptions) {
    this.#options = options;
    for (const slot of options.stored) this.#addSlot(slot);
  }

  /** Runs a "routine" command and returns the device's answer. */
  handle(command: Record<string, unknown>): Record<string, unknown> {
    const { action, scene = '', commands = '' } = command;
    const id = Number(command.id);
    switch (action) {
      case 'list':
        return { type: 'routine_list', routines: this.#list() };
      case 'count':
        return { type: 'slot_count', used: this.#used(), max: this.#options.max };
      case 'put':
      case 'routine_run': {
        const refusal = this.#put(id, String(scene), String(commands));
        if (refusal) return { type: 'error', error: refusal };
        if (action === 'routine_run') this.#start(id);
        return { type: 'success' };
      }
      case 'start':
        return this.#withSlot(id, () => this.#start(id));
      case 'delete':
        return this.#withSlot(id, () => this.#delete(id));
      case 'routine_stop':
        // This succeeds even if nothing was playing. If the command names a scene, the slot's id is ignored, because a
        // routine may be playing the scene in another slot.
        if (isScene(scene) ? this.#playing?.scene === String(scene) : this.#playing?.id === id) this.#end();
        return { type: 'success' };
      default:
        return { type: 'error', error: `Unknown action ${action}` };
    }
  }

  /** Stops the running script. Returns whether the script was playing a scene. */
  stop(): boolean {
    const playing = this.#playing;
    this.#playing = null;
    playing?.cancel();
    return isScene(playing?.scene);
  }

  #end(): void {
    if (this.stop()) this.#options.onScene(null);
  }

  /** Continues a scene after a restart, or reports its end if the scene is no longer stored. */
  resume(scene: unknown): void {
    const slot = [...this.#slots.values()].find((stored) => isScene(stored.scene) && stored.scene === scene);
    if (slot) this.#start(slot.id);
    else if (isScene(scene)) this.#options.onScene(null);
  }

  /** Call this when the device's time zone has changed. */
  reschedule(): void {
    for (const slot of this.#slots.values()) {
      slot.cancel();
      this.#schedule(slot);
    }
  }

  /** Stops everything without reporting it, for a device that is switched off or reset. */
  close(): void {
    this.stop();
    for (const slot of this.#slots.values()) slot.cancel();
    this.#slots.clear();
  }

  get stored(): StoredSlot[] {
    return [...this.#slots.values()].map(({ id, scene, commands, due }) => ({ id, scene, commands, due }));
  }

  #used(): number {
    return [...this.#slots.keys()].filter((id) => id !== SCENE_SLOT).length;
  }

  /** Returns all slots in the devices' format, in which free slots have the id -1. */
  #list(): { id: number }[] {
    const free = Math.max(this.#options.max - this.#used(), 0);
    return [...[...this.#slots.keys()].map((id) => ({ id })), ...Array(free).fill({ id: -1 })];
  }

  #withSlot(id: number, act: () => void): Record<string, unknown> {
    if (!this.#slots.has(id)) return { type: 'error', error: `No routine with id ${id}` };
    act();
    return { type: 'success' };
  }

  #put(id: number, scene: string, commands: string): string | null {
    if (!Number.isInteger(id) || id < 0) return 'A routine needs an id';
    const isNew = id !== SCENE_SLOT && !this.#slots.has(id);
    if (isNew && this.#used() >= this.#options.max) return 'No routine slots left';
    try {
      parseScript(commands);
    } catch (error) {
      return (error as Error).message;
    }
    this.#slots.get(id)?.cancel();
    this.#addSlot({ id, scene, commands });
    this.#options.onChange(this.stored);
    return null;
  }

  #addSlot(stored: StoredSlot): void {
    const script = parseScript(stored.commands);
    const slot: Slot = { ...stored, script, cancel: () => {} };
    this.#slots.set(slot.id, slot);
    this.#schedule(slot);
  }

  #schedule(slot: Slot): void {
    const { clock, utcOffset } = this.#options;
    const { schedule } = slot.script;
    if (schedule?.kind === 'timer') {
      slot.due ??= clock.now() + schedule.seconds * 1000;
      slot.cancel = clock.at(slot.due, () => {
        this.#start(slot.id);
        // A countdown only runs once, so its slot is free now.
        this.#slots.delete(slot.id);
        this.#options.onChange(this.stored);
      });
    } else if (schedule?.kind === 'weekly') {
      const time = nextRun(schedule, clock.now(), utcOffset);
      if (time === null) return;
      slot.cancel = clock.at(time, () => {
        this.#schedule(slot);
        this.#start(slot.id);
      });
    }
  }

  #delete(id: number): void {
    if (this.#playing?.id === id) this.#end();
    this.#slots.get(id)?.cancel();
    this.#slots.delete(id);
    this.#options.onChange(this.stored);
  }

  #start(id: number): void {
    const { script, scene } = this.#slots.get(id)!;
    const playing = { id, scene, cancel: () => {} };
    const sceneEnds = this.stop();
    this.#playing = playing;
    if (isScene(scene)) this.#options.onScene(scene);
    else if (sceneEnds) this.#options.onScene(null);
    this.#play(script.steps, script.schedule ? 1 : 0, playing);
  }

  /** Runs commands until there is a pause, and continues after it. */
  #play(steps: Step[], from: number, playing: Playing): void {
    for (let index = from; index < steps.length; index++) {
      const step = steps[index]!;
      const [first = 0] = step.numbers;
      if (step.word === 'p') {
        playing.cancel = this.#options.clock.after(first, () => this.#play(steps, index + 1, playing));
        return;
      }
      if (step.word === 'l') {
        const loopBody = steps.slice(first, index);
        // A loop that only changes the light runs until it is replaced. Nothing in it is reported, so the loop doesn't
        // have to be simulated.
        if (loopBody.every(({ word }) => SILENT_WORDS.has(word))) return;
        const takesTime = loopBody.some(({ word, numbers }) => word === 'p' && numbers[0]! > 0);
        if (!takesTime) return;
        index = first - 1;
        continue;
      }
      this.#options.run(step);
    }
    this.#end();
  }
}
