export { twoTabs as default } from '../../../kinds/older/twoTabs';
