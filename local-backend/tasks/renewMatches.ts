import { defineTask } from '../core/tools.ts';
import { renewMatches } from '../domain/radar/matches.ts';

/** A suggestion lasts a week. */
export default defineTask({ name: 'job suggestions', run: (tools) => renewMatches(tools) });
