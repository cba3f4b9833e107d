import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { findControlsOutOfReach, findFaultyControls } from './testing/screenReader';

// German texts of the app are marked: «Speichern».

describe('a control is faulty if it', () => {
  it.each([
    ['has no name', { html: '<button></button>', fault: 'nameless' }],
    ['has only a letter', { html: '<button>«W»</button>', fault: 'only a letter' }],
    ['has only an example', { html: '<input aria-label="«z. B. Küche»">', fault: 'only an example' }],
    ['has only a number', { html: '<button>«Schritt» 2</button>', fault: 'only numbered' }],
    ['is English', { html: '<button>Save</button>', fault: 'English (Save)' }],
    [
      'has an English example',
      { html: '<input aria-label="«Name»" placeholder="Kitchen">', fault: 'English (Kitchen)' },
    ],
    [
      'has a label that hides a text',
      { html: '<button aria-label="«Lampe»"><b>«an»</b></button>', fault: 'visible but not announced' },
    ],
    [
      'is disabled without a reason',
      { html: '<a role="switch" aria-disabled="true">«Lampe»</a>', fault: 'disabled without a reason' },
    ],
  ])('%s', (_, { html, fault }) => {
    document.body.innerHTML = html;

    const faults = findFaultyControls({ exceptNamesIn: {} });

    expect(faults).toEqual([expect.stringContaining(`${fault}: `)]);
  });

  it('is inside another one', () => {
    document.body.innerHTML = '<div role="button">«Lampe» <a href="/">«mehr»</a></div>';

    const faults = findFaultyControls({ exceptNamesIn: {} });

    expect(faults).toEqual(['inside another control: <a href="/">«mehr»</a>']);
  });
});

describe('a control is fine if it', () => {
  it.each([
    ['is German', '<button>«Speichern»</button>'],
    ['contains a name that the user has chosen', '<button>«Lampe» Kim’s lamp</button>'],
    [
      'contains units and other international words',
      '<button>«Dauer» 5 min 20 ms, CW, WW, HEX, AQI, FAQ, kim@tovra.example, room_kitchen</button>',
    ],
    ['is a link in a German sentence', '<p>«Lies die <a role="link" href="/">Regeln</a>»</p>'],
    ['abbreviates its label', '<button aria-label="«Montag»"><b>«Mo»</b></button>'],
    [
      'is a switch that is disabled with a reason',
      '<button role="switch" aria-disabled="true" aria-description="«nicht erreichbar»">«Lampe»</button>',
    ],
    ['is hidden from screen readers', '<div aria-hidden="true"><button>Save</button></div>'],
  ])('%s', (_, html) => {
    document.body.innerHTML = html;

    expect(findFaultyControls({ exceptNamesIn: [{ name: 'Kim’s lamp' }] })).toEqual([]);
  });
});

describe('a control below the screen', () => {
  const showControlBelow = (overflowY: string) => {
    document.body.innerHTML = `
      <div style="height: 300px; overflow-y: ${overflowY}">
        <button style="margin-top: 900px">Save</button>
      </div>`;
  };
  beforeEach(() => page.viewport(640, 360));

  it('is out of reach if the screen doesn’t scroll', () => {
    showControlBelow('hidden');

    expect(findControlsOutOfReach()).toEqual([expect.stringContaining('out of reach: "Save" in <button')]);
  });

  it('is within reach if the screen scrolls', () => {
    showControlBelow('auto');

    expect(findControlsOutOfReach()).toEqual([]);
  });
});
