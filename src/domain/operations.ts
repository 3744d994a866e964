export { glbPelmorUser } from './user';
