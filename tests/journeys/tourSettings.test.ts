/*
 * Registers the tour of menu, maintenance, printers, labels and leftover routes.
 */
import { testTour } from './tour/tour';

testTour('settings');
