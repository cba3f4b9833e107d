/** What a browser page must be told before it draws like a phone: its fonts and the keyboard's place. */
import './focus.css';
import './fonts.css';
