/*
 * Puts small pieces of HTML on the page and checks what two functions report about them:
 * `findFaultyControls` judges names and texts, `findControlsOutOfReach` the layout. The first
 * group expects exactly one report for each piece, the second none. The marks « » decide what
 * counts as German; unmarked words are faults unless they are international or come from
 * `exceptNamesIn`.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { findControlsOutOfReach, findFaultyControls } from './testing/screenReader';

// German texts of the app are marked: «Speichern».

describe('a control is reported as', () => {
  it.each([
    ['nameless', '<button></button>'],
    ['only a letter', '<button>«W»</button>'],
    ['only an example', '<input aria-label="«z. B. Küche»">'],
    ['only numbered', '<button>«Schritt» 2</button>'],
    ['English (Save)', '<button>Save</button>'],
    ['English (Kitchen)', '<input aria-label="«Name»" placeholder="Kitchen">'],
    ['English (Loading)', '<div role="progressbar" aria-label="Loading"></div>'],
    ['visible but not announced', '<button aria-label="«Lampe»"><b>«an»</b></button>'],
    ['disabled without a reason', '<a role="switch" aria-disabled="true">«Lampe»</a>'],
  ])('%s', (fault, html) => {
    document.body.innerHTML = html;

    const faults = findFaultyControls({ exceptNamesIn: {} });

    // The first column is both the title and the expected text, so 'nameless' must appear as
    // "nameless: ". The array has one element, so a second report for the same HTML fails too.
    expect(faults).toEqual([expect.stringContaining(`${fault}: `)]);
  });

  it('English if it shows the wrong translation of a text from the cloud', () => {
    document.body.innerHTML = '<button>Rain</button>';

    // "Rain" is among the exceptions, but as the English half of a pair that also has a German
    // text, so it's still reported.
    const faults = findFaultyControls({ exceptNamesIn: [{ sound: { de: 'Regen', en: 'Rain' } }] });

    expect(faults).toEqual([expect.stringContaining('English (Rain): ')]);
  });

  it('inside another control', () => {
    document.body.innerHTML = '<div role="button">«Lampe» <a href="/">«mehr»</a></div>';

    const faults = findFaultyControls({ exceptNamesIn: {} });

    // Only the inner link is reported, not the button around it.
    expect(faults).toEqual(['inside another control: <a href="/">«mehr»</a>']);
  });
});

describe('a control is fine if it', () => {
  it.each([
    ['is German', '<button>«Speichern»</button>'],
    ['contains a name that the user has chosen', '<button>«Lampe» Kim’s lamp</button>'],
    [
      'has international words',
      '<button>«Dauer» 5 min 20 ms, CW, WW, HEX, AQI, FAQ, kim@tovra.example, room_kitchen</button>',
    ],
    ['is a link in a German sentence', '<p>«Lies die <a role="link" href="/">Regeln</a>»</p>'],
    ['abbreviates its label', '<button aria-label="«Montag»"><b>«Mo»</b></button>'],
    ['says why it’s disabled', '<a role="switch" aria-disabled="true" aria-description="«fern»">«Lampe»</a>'],
    ['is hidden from screen readers', '<div aria-hidden="true"><button>Save</button></div>'],
  ])('%s', (_, html) => {
    document.body.innerHTML = html;

    // All rows get this exception, though only the one with Kim’s lamp contains the name.
    expect(findFaultyControls({ exceptNamesIn: [{ name: 'Kim’s lamp' }] })).toEqual([]);
  });
});

describe('a control below the screen', () => {
  // The margin puts the button 900 px down in a box that is 300 px high, so only scrolling can
  // reveal it.
  const showControlBelow = (overflowY: string) => {
    document.body.innerHTML = `
      <div style="height: 300px; overflow-y: ${overflowY}">
        <button style="margin-top: 900px">Save</button>
      </div>`;
  };
  // Returns the promise, so each test waits for the new size.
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
