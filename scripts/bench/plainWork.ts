const ROUNDS = 15;
const ROWS = 1500;

/**
 * Measures how many milliseconds the browser needs to show a long list, without any code of the app. On a slow or busy
 * machine, this takes longer, just like the app, so the bench raises its limits accordingly.
 */
export function plainWork(): number[] {
  const times: number[] = [];
  while (times.length < ROUNDS) {
    const start = performance.now();
    const list = document.createElement('div');
    for (let number = 0; number < ROWS; number++) {
      const row = document.createElement('div');
      row.style.cssText = `display: flex; padding: ${number % 9}px; border: 1px solid; font-size: 14px`;
      row.append(Object.assign(document.createElement('b'), { textContent: `Lamp ${number}` }));
      row.append(JSON.stringify(JSON.parse(`{"number":${number},"state":{"status":"on"}}`)));
      list.append(row);
    }
    document.body.append(list);
    list.getBoundingClientRect();
    list.remove();
    times.push(performance.now() - start);
  }
  return times;
}
