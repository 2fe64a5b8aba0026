/*
 * Asks for confirmation first, then tells of what has lapsed, with the same tools.
 */
import { defineTask } from '../core/tools.ts';
import { tellOfLapse } from '../domain/applications/endings.ts';
import { askForConfirmation } from '../domain/jobs/confirmationNotices.ts';

export default defineTask({
  name: 'confirmation of lasting jobs',
  run(tools) {
    askForConfirmation(tools);
    tellOfLapse(tools);
  },
});
