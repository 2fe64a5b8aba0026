/*
 * Shows a company's posts page by page, with room for a failure, the first wait and an empty list.
 * The posts themselves are drawn by `runtime.parts.post`, so this section reads only their ids,
 * and shows no cards where that part is absent.
 */
import { Fragment } from 'react';
import { PostCardSkeleton } from '#features/posts/card/PostCard.tsx';
import { NewsIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { contentPageSize } from './content.records.ts';
import { type ContentProps, useCompanyPublicContent } from './useCompanyPublicContent.ts';

export function CompanyPostsSection(props: ContentProps) {
  // The default serves the posts' `place` alone; the reader gets the props as they came.
  const { runtime, active = true } = props;
  const reader = useCompanyPublicContent('posts', props);
  // Failure and data are judged apart: a failure with posts already read puts the box above them,
  // and the skeletons appear only when there is neither.
  const { data, hasFailed, busy, more } = reader;
  // An absent publicPreview becomes false, so a post is given a plain boolean.
  const place = { active, isPreview: runtime.publicPreview === true };
  return (
    <section aria-label="Post aziendali" className="flex flex-col gap-2.5">
      <SectionHeading text="Aggiornamenti e progetti dell’azienda">Post recenti</SectionHeading>
      {hasFailed && (
        <ErrorBox unasked retryLabel="Riprova post" busy={busy} onRetry={reader.retry}>
          Non è stato possibile leggere i post.
        </ErrorBox>
      )}
      {!data && !hasFailed && (
        <Loading className="flex flex-col gap-2.5">
          <PostCardSkeleton />
          <PostCardSkeleton />
        </Loading>
      )}
      {data?.items.length === 0 && (
        <Empty
          icon={NewsIcon}
          title="Nessun post da mostrare"
          text="Qui trovi gli aggiornamenti che l’azienda condivide con te."
        />
      )}
      {data?.items.map((post) => (
        <Fragment key={post.id}>{runtime.parts?.post?.(post, place)}</Fragment>
      ))}
      {more?.failed && <ErrorBox>Non è stato possibile caricare altri post.</ErrorBox>}
      {more && <LoadMore {...more}>Carica altri {contentPageSize} post</LoadMore>}
    </section>
  );
}
