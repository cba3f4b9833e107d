const ROUNDS = 15;
const ROWS = 1500;

/**
 * Milliseconds for what every page does to show a long list, without anything of the app. The bench
 * compares with them: on a slow or busy machine both take longer.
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
