/*
 * Registers the test of the `cards` tour, under that name.
 */
import { testTour } from './tour/tour';

testTour('cards');
