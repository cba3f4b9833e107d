/**
 * Styles that make a browser page behave like a phone: fonts, the size of drawings, the focus ring and text selection.
 */
import './drawings.css';
import './focus.css';
import './fonts.css';
import './texts.css';

/** Loads the fonts early. Browsers load a font only when a text needs it, and hide the text while the font loads. */
export function fetchFonts(): void {
  for (const weight of ['Regular', 'Medium', 'SemiBold', 'Bold'])
    document.fonts.load(`1em IBMPlexSans-${weight}`).catch(() => {}); // requested again once a text needs them
}
