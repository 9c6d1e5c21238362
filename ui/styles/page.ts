/** The style sheets of the whole page, in the order in which they build on each other. */
import './theme-defaults.css';
import './tokens.css';
import './base.css';
import './controls.css';
import './menu-animation.css';
