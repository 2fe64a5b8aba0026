/*
 * Holds the audiences of a post with the words and icon that each is offered under. A company gets
 * the same list in the same order, with only the private entry exchanged; any other author, or
 * none, gets the shared list itself.
 */
import type { ContextType } from '#core/identity/scope.ts';
import { type Icon, PeopleIcon, PrivateIcon, PublicIcon } from '#ui/icons.ts';

export type PostAudience = 'public' | 'followers' | 'private';

export interface AudienceOption {
  value: PostAudience;
  label: string;
  description: string;
  icon: Icon;
}

/**
 * Keeps the value `private`, so the choice means the same to the code for every author and only
 * the words differ.
 */
const team: AudienceOption = {
  value: 'private',
  label: 'Solo il team',
  description: 'Visibile soltanto al team dell’azienda.',
  icon: PrivateIcon,
};

export const POST_AUDIENCE_OPTIONS: readonly AudienceOption[] = [
  {
    value: 'public',
    label: 'Tutti',
    description: 'Visibile anche a chi non è tra i tuoi collegamenti.',
    icon: PublicIcon,
  },
  {
    value: 'followers',
    label: 'Collegamenti',
    description: 'Solo i tuoi collegamenti professionali.',
    icon: PeopleIcon,
  },
  {
    value: 'private',
    label: 'Solo io',
    description: 'Visibile soltanto a te.',
    icon: PrivateIcon,
  },
];

/** What a company keeps to itself is read by all who act for it. */
export const audienceOptionsOf = (author: ContextType | null | undefined) =>
  author === 'company'
    ? POST_AUDIENCE_OPTIONS.map((option) => (option.value === 'private' ? team : option))
    : POST_AUDIENCE_OPTIONS;
