export { onYeniStokEkleClicked } from './cardPages';
