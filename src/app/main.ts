import '@fortawesome/fontawesome-free/css/fontawesome.css';
import '@fortawesome/fontawesome-free/css/solid.css';
import './styles.less';
import { onDeviceReady } from './start';

void onDeviceReady();
