/*
 * Asks for consent on GET and turns the posted answer into a redirect to the callback, which
 * settles the attempt. An unknown attempt is refused with 404 before either. The `state` goes back
 * as it came, joined by a new code or by `access_denied`.
 */
import { html, page } from '../core/page.ts';
import { definePage, redirect } from '../core/plainPage.ts';
import { refuse } from '../core/refusal.ts';
import { digestOf, newSecret } from '../core/signing.ts';
import { attemptOf, callbackPath } from '../domain/music/link.ts';

/** Plays the music service, which asks whether Quillorant may see what one listens to. */
export default definePage({
  path: '/authorize',
  handler({ db, method, query, form, origin }) {
    const attempt = attemptOf(db, query) ?? refuse(404, 'unknown_authorization');
    if (method === 'GET') {
      return page(
        'Collega il tuo account musicale',
        html`<p class="note">
            <strong>Dimostrazione.</strong> Questa pagina sostituisce il servizio musicale: brani e
            artisti sono inventati.
          </p>
          <p>Quillorant chiede di vedere il brano che stai ascoltando e i tuoi ascolti recenti.</p>
          <p>
            Se accetti parte una playlist. Apri un brano da Quillorant per metterla in pausa,
            fermarla o ascoltare in privato.
          </p>
          <form method="post">
            <button name="answer" value="agree">Accetta</button>
            <button name="answer" value="refuse">Rifiuta</button>
          </form>`,
      );
    }
    const answer = new URLSearchParams({ state: query.get('state')! });
    if (form.get('answer') === 'agree') {
      const code = newSecret();
      // The row keeps a digest while the code itself travels in the redirect, and the callback
      // hashes what arrives to compare them. Agreeing twice overwrites the digest, so the earlier
      // code then fails.
      db.update('music_attempt', attempt.id, { code_digest: digestOf(code) });
      answer.set('code', code);
    } else answer.set('error', 'access_denied');
    return redirect(`${origin}${callbackPath}?${answer}`);
  },
});
