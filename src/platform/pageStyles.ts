/** What a browser page must be told before it draws like a phone: its fonts, the size of drawings, the keyboard's place and what can be marked. */
import './drawings.css';
import './focus.css';
import './fonts.css';
import './texts.css';
