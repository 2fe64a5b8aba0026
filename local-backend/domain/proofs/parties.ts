import { isSameSkill, skillKey } from '#features/worker-profile/sections/evidence.records.ts';
import notifications from '../../channels/notifications.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Account, Tools } from '../../core/tools.ts';
import type { Party } from '../contexts.ts';
import { announceProfileChange, isHeldBy, profileDetails } from '../workers/profiles.ts';

/** For a query over references or endorsements: whether author and worker are still connected. */
export const isTied = `EXISTS (SELECT 1 FROM network_circle
  WHERE context_id = worker_id AND other_id = author_id AND other_id NOT IN company_resting)`;

/** For a query whose reader is ?1: no block lies between the reader and this column. */
export const notWalled = (column: string) =>
  `${column} NOT IN (SELECT other_id FROM network_wall WHERE context_id = ?1)`;

/** Acting for a company is no way to vouch for oneself. */
export function refuseSelfProof(db: Database, account: Account, workerId: string): void {
  if (isHeldBy(db, account.id, workerId)) refuse(403, 'own_profile');
}

/** The names of a worker's skills by their keys, as many as a reply may hold. */
export function declaredSkills(db: Database, workerId: string): Map<string, string> {
  const skills = new Map<string, string>();
  for (const skill of profileDetails(db, workerId)?.technical_skills ?? []) {
    const name = skill.name?.trim().slice(0, 160) ?? '';
    const key = skillKey(name);
    if (key && !skills.has(key) && skills.size < 80) skills.set(key, name);
  }
  return skills;
}

/**
 * The skill that a stored proof is about, also where "Front-end" is written "Frontend" by now. A proof keeps
 * the name under which it was given.
 */
export const currentSkillKey = (skills: ReadonlyMap<string, string>, key: string): string =>
  skills.has(key) ? key : ([...skills.keys()].find((one) => isSameSkill(key, one)) ?? key);

/** Makes the open screens of both sides read again, and the worker's page if visitors can tell. */
export function announceProof(tools: Tools, workerId: string, otherId: string, isShown: boolean) {
  tools.hint(notifications, workerId);
  tools.hint(notifications, otherId);
  if (isShown) announceProfileChange(tools, workerId);
}

const shownBetween = ['proof_reference', 'proof_endorsement']
  .map(
    (table) => `SELECT worker_id FROM ${table}
      WHERE is_public AND worker_id IN (?1, ?2) AND author_id IN (?1, ?2)`,
  )
  .join(' UNION ');

/** What two have said of each other is shown only while they are connected. */
export function announceProofsBetween(tools: Tools, one: Party, other: Party): void {
  for (const { worker_id } of tools.db.all<{ worker_id: string }>(shownBetween, one.id, other.id)) {
    announceProfileChange(tools, worker_id);
  }
}

const sidesOfProofs = ['proof_reference', 'proof_endorsement']
  .map(
    (table) => `SELECT worker_id, author_id FROM ${table} WHERE worker_id = ?1 OR author_id = ?1`,
  )
  .concat(
    'SELECT worker_id, company_id FROM proof_practical_test WHERE worker_id = ?1 OR company_id = ?1',
  )
  .join(' UNION ');

/** Whoever is erased, paused or closed vouches for nobody, and neither waits for a proof nor gives one. */
export function announceProofsOf(tools: Tools, id: string): void {
  type Sides = Record<'worker_id' | 'author_id', string>;
  for (const { worker_id, author_id } of tools.db.all<Sides>(sidesOfProofs, id)) {
    announceProof(tools, worker_id, author_id, true);
  }
}
