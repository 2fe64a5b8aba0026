import { isRecord } from '#core/data/guards.ts';
import {
  type FieldsOf,
  needed,
  oneFrom,
  type SavedRow,
  savedRow,
  wordsTo,
} from '#storage/snapshots/savedRow.ts';
import type { ListedJob } from './job.records.ts';

const words = wordsTo(1500);

/** All that the copy shows of a private author, so all that it may keep. */
const initialOf = (author: unknown) =>
  isRecord(author) && typeof author.name === 'string' ? author.name.trim()[0] : undefined;

/** What the saved Work hub keeps of an announcement. The last names are those of older ones. */
export const savedJob = savedRow({
  id: needed(words),
  title: words,
  opportunity_scope: needed(oneFrom('career', 'flash')),
  description: words,
  location: words,
  city: words,
  company_name: (name, job) => words(name ?? initialOf(job._author), job),
  job_type: words,
  work_mode: words,
} satisfies FieldsOf<ListedJob, 'city' | 'company_name' | 'job_type' | 'work_mode'>);
export type SavedJob = SavedRow<typeof savedJob>;
