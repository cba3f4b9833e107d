type BackHandler = () => boolean;

const handlers: BackHandler[] = [];

/** Newest handler first; the first one that answers true has dealt with the key. */
export function onBackKey(handler: BackHandler): () => void {
  handlers.push(handler);
  return () => {
    const index = handlers.lastIndexOf(handler);
    if (index >= 0) handlers.splice(index, 1);
  };
}

export function pressBackKey(): boolean {
  return handlers.toReversed().some((handler) => handler());
}
