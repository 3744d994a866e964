/*
 * Loads the styles, the theme after the framework so that it wins between equally specific rules,
 * and then starts the app.
 */
import '@fortawesome/fontawesome-free/css/fontawesome.css';
import '@fortawesome/fontawesome-free/css/solid.css';
import './framework.less';
import './theme.less';
import { onDeviceReady } from './start';

void onDeviceReady();
