/** Creates an automation that does nothing. Its id is its name. */
export const createAutomation = (name: string) => ({
  id: name,
  name,
  isEnabled: true,
  triggers: [],
  conditions: [],
  actions: [],
});

/** Creates a red light effect. Users' effects are numbered from 150. */
export const createEffect = (id: number, label: string) => ({
  id,
  label,
  colors: ['#ff0000'],
  commands: 'p 1000;',
});
