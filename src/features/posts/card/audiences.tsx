import { type Icon, PeopleIcon, PrivateIcon, PublicIcon } from '#ui/icons.ts';

export type PostAudience = 'public' | 'followers' | 'private';

interface AudienceOption {
  value: PostAudience;
  label: string;
  description: string;
  icon: Icon;
}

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
