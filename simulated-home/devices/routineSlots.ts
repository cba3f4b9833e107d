import type { HomeClock } from '../clock.ts';
import type { UtcOffset } from '../timezone.ts';
import { nextRun, parseScript, type Script, type Step } from './commandScript.ts';

/** A stored script as it survives a restart. */
export interface StoredSlot {
  id: number;
  scene: string;
  commands: string;
  /** When a countdown ends; absent for all others. */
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
  /** How many routines and timers fit; the scene slot comes on top. */
  max: number;
  /** Of its own clock. */
  utcOffset: UtcOffset;
  stored: readonly StoredSlot[];
  /** Carries out one command of a running script. */
  run: (step: Step) => void;
  /** A script with a scene begins to play, or (null) none plays any more. */
  onScene: (scene: string | null) => void;
  onChange: (slots: StoredSlot[]) => void;
}

/** The slot of effects and scenarios: it runs when it is told to and takes no routine's place. */
const SCENE_SLOT = 0;

/** Routines without a scene carry "0", timers nothing. */
const isScene = (scene: unknown) => Number(scene) > 0;

/** Words that only move the light; what the device reports stays the same. */
const SILENT_WORDS = new Set(['5ch', 'p', 'l']);

/** The scripts that a device keeps and runs on its own. */
export class RoutineSlots {
  #options: RoutineSlotsOptions;
  #slots = new Map<number, Slot>();
  #playing: Playing | null = null;

  constructor(options: RoutineSlotsOptions) {
    this.#options = options;
    for (const slot of options.stored) this.#keep(slot);
  }

  /** Carries out a "routine" command and gives the device's answer to it. */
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
        return this.#withSlot(id, () => this.#forget(id));
      case 'routine_stop':
        // Whoever wants silence has it, whether anything played or not. A routine's scene plays in the routine's slot.
        if (isScene(scene) ? this.#playing?.scene === String(scene) : this.#playing?.id === id) this.#end();
        return { type: 'success' };
      default:
        return { type: 'error', error: `Unknown action ${action}` };
    }
  }

  /** Ends the script that is playing; answers whether a scene went with it. */
  stop(): boolean {
    const playing = this.#playing;
    this.#playing = null;
    playing?.cancel();
    return isScene(playing?.scene);
  }

  #end(): void {
    if (this.stop()) this.#options.onScene(null);
  }

  /** After a restart: plays the scene on that was playing, if it is still there. */
  resume(scene: unknown): void {
    const slot = [...this.#slots.values()].find((stored) => isScene(stored.scene) && stored.scene === scene);
    if (slot) this.#start(slot.id);
    else if (isScene(scene)) this.#options.onScene(null);
  }

  /** Its own clock has changed. */
  reschedule(): void {
    for (const slot of this.#slots.values()) {
      slot.cancel();
      this.#schedule(slot);
    }
  }

  /** Ends everything without a trace, for a device that is switched off or reset. */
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

  /** The whole table, as the devices send it: an empty place has the id -1. */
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
    this.#keep({ id, scene, commands });
    this.#options.onChange(this.stored);
    return null;
  }

  #keep(stored: StoredSlot): void {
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
        // A countdown has done its work and frees its place.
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

  #forget(id: number): void {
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

  /** Runs commands until a pause; goes on after it. */
  #play(steps: Step[], from: number, playing: Playing): void {
    for (let index = from; index < steps.length; index++) {
      const step = steps[index]!;
      const [first = 0] = step.numbers;
      if (step.word === 'p') {
        playing.cancel = this.#options.clock.after(first, () => this.#play(steps, index + 1, playing));
        return;
      }
      if (step.word === 'l') {
        const round = steps.slice(first, index);
        // A light show goes round until something else replaces it; nothing it does is reported.
        if (round.every(({ word }) => SILENT_WORDS.has(word))) return;
        const takesTime = round.some(({ word, numbers }) => word === 'p' && numbers[0]! > 0);
        if (!takesTime) return;
        index = first - 1;
        continue;
      }
      this.#options.run(step);
    }
    this.#end();
  }
}
