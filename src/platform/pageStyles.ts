/** What a browser page must be told before it draws like a phone: its fonts, the size of drawings, the keyboard's place and what can be marked. */
import './drawings.css';
import './focus.css';
import './fonts.css';
import './texts.css';

/** A browser asks for a font only when it has a text to draw, which stays without letters until then. */
export function fetchFonts(): void {
  for (const weight of ['Regular', 'Medium', 'SemiBold', 'Bold'])
    document.fonts.load(`1em IBMPlexSans-${weight}`).catch(() => {}); // the texts ask again
}
