/** What a browser page must be told before it draws like a phone: its fonts, the size of drawings and the keyboard's place. */
import './drawings.css';
import './focus.css';
import './fonts.css';
