import { type ActivityItem, activityPreview, type PostRecord } from '../adapter/post.records.ts';

/** All of the preview or nothing: one item that cannot be trusted hides the others too. */
export function readActivityItems({ activity }: Pick<PostRecord, 'activity'>): ActivityItem[] {
  return activityPreview(activity) ? activity.items : [];
}

export function activityVerb(item: Pick<ActivityItem, 'kind'> | null | undefined): string {
  if (!item) return '';
  if (item.kind === 'comment') return 'ha commentato:';
  return item.kind === 'like' ? 'ha messo Mi piace' : 'ha ripubblicato il post';
}

export function activityText(item: ActivityItem | null | undefined): string {
  if (!item) return '';
  const comment = item.kind === 'comment' ? ` ${item.text}` : '';
  return `${item.actor.name} ${activityVerb(item)}${comment}`;
}

/** An address that names an account could be taken for a sign-in there. */
export function activityAvatarUrl({ actor: { avatar } }: Pick<ActivityItem, 'actor'>) {
  const url = URL.parse(avatar ?? '');
  const isPlain = url && /^https?:$/.test(url.protocol) && !url.username && !url.password;
  return isPlain ? url.href : null;
}
