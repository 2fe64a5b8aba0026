/*
 * Turns stored company projects and needs into the values a form edits, and edited values back
 * into what gets sent. The form-state functions fill gaps with defaults and write word lists and
 * budget limits as text; the payload functions undo that, so a field converted on one side needs
 * its counterpart on the other. The remaining helpers work on the same items: they check a budget,
 * pick out changed fields, build a duplicate and print a range.
 */
import { joinWords, splitWords } from '#core/data/writtenLists.ts';
import { formatNumber } from '#core/display/format.ts';
import type { CollectionItem, CollectionKind } from './collection.records.ts';

type Stored = Partial<CollectionItem>;

const sharedFormState = (item: Stored) => ({
  opportunity_scope: item.opportunity_scope ?? '',
  title: item.title ?? '',
  description: item.description ?? '',
  visibility: item.visibility || 'public',
});

export const projectFormState = (item: Stored = {}) => ({
  ...sharedFormState(item),
  category: item.category ?? '',
  capabilities_needed: joinWords(item.capabilities_needed),
  budget_min: String(item.budget_min ?? ''),
  budget_max: String(item.budget_max ?? ''),
  budget_type: item.budget_type || 'not_specified',
  status: item.status || 'active',
});
export type ProjectValues = ReturnType<typeof projectFormState>;

export const needFormState = (item: Stored = {}) => ({
  ...sharedFormState(item),
  matching_enabled: item.matching_enabled === true,
  capabilities: joinWords(item.capabilities),
  soft_skills: joinWords(item.soft_skills),
  work_mode: item.work_mode || 'flexible',
  urgency: item.urgency || 'medium',
  location: item.location ?? '',
});
export type NeedValues = ReturnType<typeof needFormState>;

/**
 * An emptied input has to become null here, because Number('') is 0 and would turn "no limit" into
 * a budget of zero: '' gives null, '0' gives 0, '1500' gives 1500.
 */
const budgetValue = (held: string) => (held === '' ? null : Number(held));

/**
 * Compares only when both limits are numbers, so a null or absent one counts as open. 5000 with
 * 2000 returns the message; 5000 with null, or two equal limits, returns null. Text is not
 * compared, so pass payload values rather than form values.
 */
export function budgetProblemOf(item: { budget_min?: unknown; budget_max?: unknown }) {
  const { budget_min: least, budget_max: most } = item;
  const isReversed = typeof least === 'number' && typeof most === 'number' && least > most;
  return isReversed ? 'Il budget minimo supera il massimo.' : null;
}

export const projectPayload = (values: ProjectValues) => ({
  ...values,
  opportunity_scope: values.opportunity_scope || null,
  capabilities_needed: splitWords(values.capabilities_needed),
  budget_min: budgetValue(values.budget_min),
  budget_max: budgetValue(values.budget_max),
});

export const needPayload = (values: NeedValues) => ({
  ...values,
  capabilities: splitWords(values.capabilities),
  soft_skills: splitWords(values.soft_skills),
});

/**
 * Compares as JSON, so two separate arrays with the same words in the same order count as equal.
 * Names found only in `stored` are ignored. A null in `next` differs from a name that `stored`
 * lacks.
 */
export const changedFields = (next: object, stored: Record<string, unknown>) =>
  Object.fromEntries(
    Object.entries(next).filter(
      ([name, value]) => JSON.stringify(value) !== JSON.stringify(stored[name]),
    ),
  );

const ofBoth = ['opportunity_scope', 'title', 'description'];
const budget = ['budget_min', 'budget_max', 'budget_type'];

export const collectionCopyFields = {
  projects: [
    ...ofBoth,
    'category',
    'capabilities_needed',
    'media_url',
    ...budget,
    'start_date',
    'end_date',
    'visibility',
    'priority',
  ],
  needs: [
    ...ofBoth,
    'capabilities',
    'capability_requirements',
    'soft_skills',
    'categories',
    'contract_types',
    'work_mode',
    'urgency',
    'location',
    'min_experience_years',
    'max_experience_years',
    ...budget,
    'expected_start_date',
    'expected_end_date',
    'matching_enabled',
    'identity_mode',
    'visibility',
    'priority',
  ],
};

/**
 * Exceptions to a copy starting as active: a completed project is copied as an idea, while a
 * status without an entry falls back to 'active'.
 */
const statusOfCopy: Record<CollectionKind, Record<string, string>> = {
  projects: { idea: 'idea', completed: 'idea', archived: 'idea' },
  needs: { closed: 'draft' },
};

export function duplicateCollectionItem(kind: CollectionKind, item: CollectionItem) {
  // Keeps listed fields only, so the id and anything else tied to the source item stay behind. A
  // new field must join the list to be copied.
  const copied = Object.entries(item).filter(([name]) => collectionCopyFields[kind].includes(name));
  return {
    ...Object.fromEntries(copied),
    title: `${item.title} copia`,
    status: statusOfCopy[kind][item.status ?? ''] ?? 'active',
  };
}

export const budgetRangeText = ({ budget_min, budget_max }: CollectionItem) =>
  `${formatNumber(budget_min)}–${formatNumber(budget_max)}`;
