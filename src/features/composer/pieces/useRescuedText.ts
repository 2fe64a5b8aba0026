import { useEffect, useEffectEvent } from 'react';
import { isBlank } from '#core/data/visible.ts';
import type { PostScope } from '#core/identity/actingScope.ts';
import type { PostService } from '#features/posts/adapter/postService.records.ts';
import { offerCopy } from '#ui/overlays/offerCopy.ts';
import { isPostGone } from '../comments/comments.adapter.ts';

interface RescuedText {
  service: PostService;
  scope: PostScope;
  postId: string;
  /** What is written about the post as the screen goes; null where nothing was to be sent. */
  read(): string | null;
  /** "Il tuo commento": what has not been sent. */
  name: string;
}

/** A deleted post takes the screens about it along, but not what was being written there. */
export function useRescuedText({ service, scope, postId, read, name }: RescuedText): void {
  const rescue = useEffectEvent(async () => {
    const text = read();
    if (!text || isBlank(text) || !(await isPostGone(service, scope, postId))) return;
    offerCopy(`Il post non c’è più. ${name} non è stato inviato.`, text);
  });
  useEffect(() => () => void rescue(), []);
}
