import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { useTraceStore } from '#/core/logging/traceLog';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import { LogScreen } from './LogScreen';

describe('a trace of 5,000 entries', () => {
  beforeEach(async () => {
    const traces = Array.from({ length: 5000 }, (_, index) => ({
      tag: 'TCP',
      ts: '2026-01-01T12:00:00.000Z',
      title: `Entry ${index}`,
      data: { index },
    }));
    useTraceStore.setState({ traces });
    renderInKit(<TestScreens screens={{ Log: <LogScreen /> }} />);
    await expect.element(page.getByText('TITLE: Entry 0', { exact: true })).toBeVisible();
  });

  it('opens with only some of them rendered', async () => {
    await new Promise((resolve) => setTimeout(resolve, 500)); // lists render more entries after the first ones

    expect(page.getByText(/^TITLE/).elements().length).toBeLessThan(300);
  });

  it('can be cleared', async () => {
    await page.getByText('Clear Monitor Logs').click();

    await expect.element(page.getByText(/^TITLE/).first()).not.toBeInTheDocument();
  });
});
