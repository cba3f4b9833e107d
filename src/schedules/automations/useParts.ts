import { useState } from 'react';

/** The triggers or actions of a form, and what their editors do to them. */
export function useParts<Part>(initial: readonly Part[] = []) {
  const [list, setList] = useState<Part[]>(() => [...initial]);
  return {
    list,
    setList,
    add: (part: Part) => setList((before) => [...before, part]),
    remove: (part: Part) => setList((before) => before.filter((other) => other !== part)),
    /** For an editor that may hand back several: all of them take the place of the one. */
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
