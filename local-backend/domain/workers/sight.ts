import {
  normalizeSectionVisibility,
  type SectionKey,
  sectionKeys,
} from '#features/profile/page/audiences.records.ts';
import type { Database } from '../../core/database.ts';
import { refuse } from '../../core/refusal.ts';
import type { Party } from '../contexts.ts';
import { isApart } from '../network.ts';

/** What one viewer may see of a worker. */
export interface Sight {
  /**
   * In their preview the worker is a stranger to themselves; a connection where strangers get no page.
   */
  standing: 'owner' | 'connection' | 'stranger';
  sections: Record<SectionKey, boolean>;
  portrait: boolean;
}

interface Choices {
  visibility: string;
  is_public: number;
  web_public: number;
  professional_avatar_visible: number;
}

/** A viewer is null for whoever is not signed in. Only the worker can ask for a preview. */
type Question = [
  db: Database,
  viewer: Pick<Party, 'id'> | null,
  workerId: string,
  preview?: boolean,
];

/**
 * The one rule of who sees what of a worker: page, pictures, posts and hints all ask it. Null where
 * the profile does not exist for the viewer: erased, blocked, or open to its connections only.
 */
export function sightOf(...[db, viewer, workerId, preview = false]: Question): Sight | null {
  const choices = db.get<Choices>(
    'SELECT * FROM worker WHERE id = ? AND account_id IS NOT NULL',
    workerId,
  );
  const isSelf = viewer?.id === workerId;
  if (!choices || (preview && !isSelf)) return null;

  if (viewer && isApart(db, viewer.id, workerId)) return null;
  const inCircle = 'SELECT 1 FROM network_circle WHERE context_id = ? AND other_id = ?';
  const isConnected = viewer && db.get(inCircle, workerId, viewer.id);
  const isAsConnection = isConnected || (preview && !choices.is_public);
  const standing = isSelf && !preview ? 'owner' : isAsConnection ? 'connection' : 'stranger';
  const isOpen = standing !== 'stranger' || (choices.is_public && (viewer || choices.web_public));
  if (!isOpen && !isSelf) return null;

  const audiences = normalizeSectionVisibility(JSON.parse(choices.visibility));
  const reaches = (key: SectionKey) =>
    standing === 'owner' ||
    (standing === 'connection' ? audiences[key] !== 'private' : audiences[key] === 'public');
  const entries = sectionKeys.map((key) => [key, Boolean(isOpen) && reaches(key)]);
  const sections: Sight['sections'] = Object.fromEntries(entries);
  // Strangers never learn who is online, and posts are read with an account only.
  sections.online_presence &&= standing !== 'stranger';
  sections.posts &&= viewer !== null;
  // What others wrote about a worker stays in the worker's own area, as the choice of sections says.
  sections.reviews &&= standing === 'owner';
  sections.flash_profile &&= sections.availability;
  sections.hourly_rate &&= sections.flash_profile;
  sections.availability_calendar &&= sections.availability;
  const portrait = standing === 'owner' || choices.professional_avatar_visible === 1;
  return { standing, sections, portrait };
}

/** A profile that somebody may not see does not exist for them. */
export const requireSight = (...question: Question): Sight =>
  sightOf(...question) ?? refuse(404, 'profile_not_found');
