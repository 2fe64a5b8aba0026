/*
 * Plays the sign-in at Google in two steps: a page offers the demo accounts or a free address, and
 * the posted choice is sent back to the application with a code or an error. The forms name no
 * action, so they post to the page's own URL and its query comes along. Both steps check that
 * query first, and a wrong one throws before anything is shown or issued.
 */
import type { Auth } from './auth.ts';
import { AuthFault } from './authTries.ts';
import { html, page } from './page.ts';

/** Stands in for Google's own page, and says so. */
export function googlePage(auth: Auth, url: URL): Response {
  // Called only for its checks; the address itself is needed after the post.
  returnAddress(url);
  const people = auth
    .demoAccounts()
    .map(({ email }) => html`<button name="email" value="${email}">${email}</button>`);
  return page(
    'Accesso con Google (dimostrazione)',
    html`<p class="note">
        Questa pagina sta al posto di quella di Google. Nessun dato lascia questo computer.
      </p>
      <form method="post">${people}</form>
      <form method="post">
        <p>Oppure entra con un altro indirizzo, anche nuovo:</p>
        <input name="email" type="email" required aria-label="Email" placeholder="nome@example.com" />
        <button>Continua</button>
      </form>
      <form method="post"><button name="cancel" value="1">Annulla</button></form>`,
  );
}

export function googleReturn(auth: Auth, url: URL, form: URLSearchParams): Response {
  const back = returnAddress(url);
  if (form.has('cancel')) {
    back.searchParams.set('error', 'access_denied');
    back.searchParams.set('error_description', 'The user denied the request');
    // As the hosted auth server does.
    back.hash = new URLSearchParams({ error: 'access_denied' }).toString();
  } else {
    // Handed over with the account when the code is issued. It is not empty here, since
    // `returnAddress` refuses a request without one.
    const challenge = url.searchParams.get('code_challenge') ?? '';
    back.searchParams.set(
      'code',
      auth.issueOAuthCode(auth.outsideAccount(form.get('email') ?? ''), challenge),
    );
  }
  return new Response(null, { status: 303, headers: { location: back.href } });
}

const phoneApp = /^quillorant2?:\/\/auth\/supabase(?:\?|$)/;

/** A code is only ever handed to the page that this server itself delivers, or to the phone's app. */
function returnAddress(url: URL): URL {
  const { searchParams: query, origin } = url;
  // Gives null for a missing or unreadable address, which is refused below.
  const back = URL.parse(query.get('redirect_to') ?? '');
  const pkce = query.get('code_challenge_method')?.toLowerCase() === 's256';
  if (query.get('provider') !== 'google' || !pkce || !query.get('code_challenge')) {
    throw new AuthFault(400, 'validation_failed', 'Unsupported provider or flow');
  }
  if (!back || !(back.origin === origin || phoneApp.test(back.href))) {
    throw new AuthFault(400, 'validation_failed', 'redirect_to is not allowed');
  }
  return back;
}
