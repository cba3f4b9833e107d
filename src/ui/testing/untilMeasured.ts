/** Resolves when a component has measured its elements, and knows their sizes. `element` is one of them. */
export const untilMeasured = (element: Element): Promise<void> =>
  new Promise((resolve) => {
    // The component's own observers were registered earlier, so they run first.
    new ResizeObserver(() => setTimeout(resolve)).observe(element);
  });
