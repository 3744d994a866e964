/*
 * Registers the tour that counts, moves, receives and picks stock.
 */
import { testTour } from './tour/tour';

testTour('warehouse');
