/*
 * Holds the fixed list of things that the create menu can start and picks the ones a person may
 * use. createOptionsFor turns the active context into two flags; createEntriesFor drops the
 * entries whose flag is false and keeps the order of the list.
 */
import { type ActiveContext, isActingRole } from '#core/identity/scope.ts';
import { DocumentIcon, type Icon, JobsIcon, ReelIcon, StoryIcon } from '#ui/icons.ts';
import type { Tone } from '#ui/tones.ts';
import type { CreateOptions } from './tabs.ts';

export type CreatePage = 'CreaPost' | 'CreaStory' | 'CreaReel' | 'NuovaRichiesta';

const createEntries: readonly {
  page: CreatePage;
  label: string;
  icon: Icon;
  tone: Tone;
  needs?: keyof CreateOptions;
}[] = [
  { page: 'CreaPost', label: 'Post', icon: DocumentIcon, tone: 'grey' },
  {
    page: 'CreaStory',
    label: 'Story',
    icon: StoryIcon,
    tone: 'sky',
    needs: 'canCreateEphemeral',
  },
  {
    page: 'CreaReel',
    label: 'Flash Reel',
    icon: ReelIcon,
    tone: 'orange',
    needs: 'canCreateEphemeral',
  },
  {
    page: 'NuovaRichiesta',
    label: 'Pubblica lavoro',
    icon: JobsIcon,
    tone: 'sky',
    needs: 'canPublishWork',
  },
];

export function createEntriesFor(options: CreateOptions) {
  // An entry without `needs` passes whatever the flags are, so with both false CreaPost is still
  // left.
  return createEntries.filter(({ needs }) => !needs || options[needs]);
}

/** A worker's owner and a company's managers may publish. */
export function createOptionsFor(
  { context_type, role }: Pick<ActiveContext, 'context_type' | 'role'>,
  ephemeralReady: boolean,
): CreateOptions {
  const manages = isActingRole(role);
  const asCompany = context_type === 'company';
  // Outside a company canPublishWork stays false even for an owner, so NuovaRichiesta appears in
  // company contexts alone.
  return {
    canPublishWork: asCompany && manages,
    canCreateEphemeral: ephemeralReady && (asCompany ? manages : role === 'owner'),
  };
}
