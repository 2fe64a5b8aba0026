import { askForConfirmation } from '../domain/jobs/confirmationNotices.ts';
import { defineSeed } from './world.ts';

/** Else these notices would arrive in the middle of the first minute. */
export default defineSeed(({ backend, daysAgo }) => {
  daysAgo(0, '00:00');
  backend.command(askForConfirmation);
});
