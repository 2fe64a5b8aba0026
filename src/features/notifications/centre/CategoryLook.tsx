/*
 * Gives notification categories their icon and colours. The icon table is a Record over
 * CategoryId, so a new id does not compile until it has an icon; the colour goes from the
 * category's tint, through a tone name, to classes in tinted.
 */
import {
  AgendaIcon,
  CommentIcon,
  DocumentIcon,
  FlashIcon,
  type Icon,
  JobsIcon,
  MessagesIcon,
  PeopleIcon,
  PersonIcon,
  RadarIcon,
  ReelIcon,
  StoryIcon,
} from '#ui/icons.ts';
import { tinted } from '#ui/tones.ts';
import type { Category, CategoryId } from './model.records.ts';

export const categoryIcons: Record<CategoryId, Icon> = {
  radar: RadarIcon,
  opportunities: JobsIcon,
  applications: DocumentIcon,
  flash: FlashIcon,
  connections: PeopleIcon,
  chat: MessagesIcon,
  profile: PersonIcon,
  system: AgendaIcon,
  posts: CommentIcon,
  reels: ReelIcon,
  stories: StoryIcon,
};

const tones = { professional: 'indigo', network: 'sky', chat: 'cyan', neutral: 'grey' } as const;

export const notificationCategoryTint = ({ tint }: Category) => tinted[tones[tint]];
