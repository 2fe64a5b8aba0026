/*
 * Checks, cleans and edits the list of special requirements of a job. Validation and display both
 * pass each item through the strict `normalizeSpecificRequirement`, but the first reports a fault
 * where the second drops the item. The toggles of the editor start from `compactRequirementDrafts`
 * instead, which tolerates unfinished items. They return the new list and leave the given value as
 * it was.
 */
import { isRecord } from '#core/data/guards.ts';
import { plain } from '#core/data/plain.ts';
import { asLine } from '#core/data/visible.ts';

/** What a job needs besides skills: a driving licence, a certificate, a vehicle of one's own. */
export interface SpecificRequirement {
  kind: 'license' | 'certification' | 'vehicle';
  name: string;
  importance: 'required' | 'preferred';
}

export const drivingLicenceCategories = 'AM A1 A2 A B1 B BE C1 C1E C CE D1 D1E D DE'.split(' ');
/**
 * There are fifteen licence categories, so a list cannot hold them all. The message in
 * `validateSpecificRequirements` spells this number out and has to change with it.
 */
export const maxSpecificRequirements = 12;
export const ownVehicleName = 'Mezzo proprio';

/**
 * The kind is part of the identity, so licence C and certificate C can stand together, while
 * certificates "HACCP" and "haccp" are the same.
 */
const identityOf = ({ kind, name }: SpecificRequirement) => `${kind}:${plain(name)}`;

export function normalizeSpecificRequirement(value: unknown): SpecificRequirement | null {
  if (!isRecord(value) || typeof value.name !== 'string') return null;
  const { kind, importance } = value;
  const name = asLine(value.name).trim();
  // Licence and vehicle names must match exactly, so "b" is refused. The length of a certificate
  // is measured after the name has been cleaned and trimmed.
  const fits =
    (kind === 'license' && drivingLicenceCategories.includes(name)) ||
    (kind === 'vehicle' && name === ownVehicleName) ||
    (kind === 'certification' && name !== '' && name.length <= 120);
  return fits && (importance === 'required' || importance === 'preferred')
    ? { kind, name, importance }
    : null;
}

export function validateSpecificRequirements(value: unknown): string | null {
  // An absent list is valid; null is not, and gets the message below.
  if (value === undefined) return null;
  if (!Array.isArray(value)) return 'I requisiti specifici devono essere un elenco';
  if (value.length > maxSpecificRequirements) return 'Puoi inserire fino a 12 requisiti specifici';
  const seen = new Set<string>();
  for (const item of value.map(normalizeSpecificRequirement)) {
    if (!item) return 'Completa tipo, nome e importanza di ogni requisito specifico';
    if (seen.has(identityOf(item))) return 'Rimuovi i requisiti specifici duplicati';
    seen.add(identityOf(item));
  }
  return null;
}

/** What can be shown of a stored value. */
export function dedupeRequirements(value: unknown): SpecificRequirement[] {
  // The cut comes before the checks, so items that are then dropped still count towards the
  // twelve.
  const items: unknown[] = Array.isArray(value) ? value.slice(0, maxSpecificRequirements) : [];
  const kept = new Map<string, SpecificRequirement>();
  for (const item of items.map(normalizeSpecificRequirement)) {
    // The first of several equal items stays, with its own importance.
    if (item && !kept.has(identityOf(item))) kept.set(identityOf(item), item);
  }
  return [...kept.values()];
}

/** The editor's list. Certificates stay as they are, even blank or twice: they are being typed. */
export function compactRequirementDrafts(value: unknown): SpecificRequirement[] {
  const kept: SpecificRequirement[] = [];
  for (const item of Array.isArray(value) ? (value as unknown[]) : []) {
    if (!isRecord(item) || typeof item.name !== 'string') continue;
    // A copy, because the merge below may change `importance` on an item already kept and the
    // caller's value must not change with it.
    const draft = { ...item } as unknown as SpecificRequirement;
    const isBlank = !draft.name.trim();
    if (isBlank && draft.kind === 'license') continue;
    // Only named licences and vehicles are merged, and "required" prevails whatever the order: B
    // preferred and B required become one required B.
    const merges = !isBlank && (draft.kind === 'license' || draft.kind === 'vehicle');
    const twin = merges && kept.find((other) => identityOf(other) === identityOf(draft));
    if (!twin) kept.push(draft);
    else if (draft.importance === 'required') twin.importance = 'required';
  }
  return kept;
}

/** Unchanged at the limit. */
export const appendRequirement = (list: SpecificRequirement[], item: SpecificRequirement) =>
  list.length < maxSpecificRequirements ? [...list, item] : list;

export function toggleLicenceRequirement(value: unknown, category: string): SpecificRequirement[] {
  const list = compactRequirementDrafts(value);
  if (!drivingLicenceCategories.includes(category)) return list;
  const others = list.filter(({ kind, name }) => kind !== 'license' || name !== category);
  // A shorter list means that the category was selected, so this call removes it. No limit applies
  // to that, and a full list can still be reduced.
  if (others.length < list.length) return others;
  const licences = list.filter(({ kind }) => kind === 'license');
  // A new licence is required only if all those already chosen are. The length is tested because
  // `every` is true for an empty list.
  const required =
    licences.length > 0 && licences.every(({ importance }) => importance === 'required');
  return appendRequirement(list, {
    kind: 'license',
    name: category,
    importance: required ? 'required' : 'preferred',
  });
}

export function toggleOwnVehicleRequirement(value: unknown, on: boolean): SpecificRequirement[] {
  const list = compactRequirementDrafts(value);
  const others = list.filter(({ kind }) => kind !== 'vehicle');
  if (!on) return others;
  // Already on: the present item stays, with the importance chosen for it.
  if (others.length < list.length) return list;
  return appendRequirement(list, {
    kind: 'vehicle',
    name: ownVehicleName,
    importance: 'preferred',
  });
}
