/*
 * Registers the tour that sells, quotes, collects and pays out.
 */
import { testTour } from './tour/tour';

testTour('sales');
