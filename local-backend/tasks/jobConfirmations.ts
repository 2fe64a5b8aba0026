import { defineTask } from '../core/tools.ts';
import { askForConfirmation } from '../domain/jobs/confirmationNotices.ts';

export default defineTask({ name: 'confirmation of lasting jobs', run: askForConfirmation });
