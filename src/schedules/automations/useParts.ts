import { useState } from 'react';

/** Keeps the triggers or actions of a form, and returns functions that add, remove and replace them. */
export function useParts<Part>(initial: readonly Part[] = []) {
  const [list, setList] = useState<Part[]>(() => [...initial]);
  return {
    list,
    setList,
    add: (part: Part) => setList((before) => [...before, part]),
    remove: (part: Part) => setList((before) => before.filter((other) => other !== part)),
    /**
     * Returns a function that replaces the part. If it is called again, it adds another part after the new one, because
     * editing an action can result in several actions.
     */
    replace(part: Part) {
      let last = part;
      return (next: Part) => {
        const previous = last;
        last = next;
        const kept = previous === part ? [] : [previous];
        setList((before) => before.flatMap((other) => (other === previous ? [...kept, next] : [other])));
      };
    },
  };
}
