/*
 * Sets up a moderation case through the ordinary actions: Tommaso publishes a post with a picture,
 * Luca comments on it, and four reports follow weeks later. The ids returned for the post and the
 * comment are what the reports point to, so both must exist first.
 */
import { readFileSync } from 'node:fs';
import { newId } from '../core/tools.ts';
import { defineSeed } from './world.ts';

/** Something for the moderators: a post that three people reported, and a rude comment below it. */
export default defineSeed(async ({ backend, daysAgo, through }) => {
  const { db } = backend;
  daysAgo(25, '22:15');
  const tommaso = through('tommaso');
  // The path is resolved against this module, not the working directory.
  const picture = readFileSync(new URL('pictures/magazzino.webp', import.meta.url));
  const { post } = await tommaso.act<{ post: { id: string } }>('manage_post', {
    action: 'create',
    request_id: newId(),
    patch: {
      content:
        'GUADAGNA 3.000 € AL MESE DA CASA confezionando pacchi!\nBasta versare 49 € per il kit iniziale. Ultimi posti, scrivimi in privato.',
      privacy: 'public',
      media_ids: [await tommaso.upload('post-media', {}, new Blob([picture]))],
    },
  });
  daysAgo(24, '08:05');
  const { comment_id } = await through('luca').act<{ comment_id: string }>('manage_post_comment', {
    action: 'create',
    post_id: post.id,
    client_id: newId(),
    content: 'Solo un cretino può cascarci. Vergognati.',
  });
  // Runs after the comment and before the reports, so it removes only the notices about this post
  // written up to then.
  db.run("DELETE FROM notification WHERE entity_type = 'post' AND entity_id = ?", post.id);

  const reports = [
    ['irina', 'post', 'scam', 'Chiede soldi in anticipo per un lavoro che non esiste.'],
    ['ahmed', 'post', 'spam', undefined],
    ['nadia', 'post', 'scam', 'Non è da lui: forse gli hanno rubato l’account.'],
    ['elena', 'comment', 'harassment', 'Si può avvisare gli altri senza insultare.'],
  ] as const;
  // The reports arrive an hour apart on the same day, from 10:20 to 13:20.
  for (const [place, [login, content_type, reason, details]] of reports.entries()) {
    daysAgo(2, `1${place}:20`);
    // The first three entries resolve to the post, the last to the comment.
    const content_id = content_type === 'post' ? post.id : comment_id;
    await through(login).act('report_post_content', { content_type, content_id, reason, details });
  }
});
