/*
 * Turns a request below the auth prefix into one call on `auth`, and its outcome into a response.
 * The two `authorize` routes leave early for the Google page; the others have their body parsed by
 * `fieldsOf`, and `answer` then picks the operation by method and path. Refusals travel as thrown
 * errors, so that one catch gives them their status and body. The caller has already looked up
 * `account`; null means that nobody is signed in.
 */
import type { PlainRecord } from '#core/data/guards.ts';
import type { Auth } from './auth.ts';
import { AuthFault, noSession } from './authTries.ts';
import { readRecord, readText } from './body.ts';
import { googlePage, googleReturn } from './googlePage.ts';
import { failureOf, json } from './refusal.ts';
import type { Account } from './tools.ts';

/** Everything below `/auth/v1/`, as the auth client asks for it. */
export async function answerAuth(auth: Auth, request: Request, account: Account | null) {
  const headers = { 'x-supabase-api-version': '2024-01-01' };
  try {
    const url = new URL(request.url);
    // `POST /auth/v1/token?grant_type=password` becomes `POST token`: the query is no part of the
    // path.
    const route = `${request.method} ${url.pathname.slice('/auth/v1/'.length)}`;
    if (route === 'GET authorize') return googlePage(auth, url);
    if (route === 'POST authorize') {
      // Read as form text, ahead of `fieldsOf`, which would refuse it as bad JSON.
      return googleReturn(auth, url, new URLSearchParams(await readText(request)));
    }
    const fields = request.method === 'GET' ? {} : await fieldsOf(request);
    // Without this await a rejected operation would slip past the catch below.
    const reply = await answer(auth, route, url.searchParams, fields, account);
    return reply === null ? new Response(null, { status: 204 }) : json(200, reply, headers);
  } catch (error) {
    const { status, message } = error instanceof AuthFault ? error : failureOf(error);
    const code = error instanceof AuthFault ? error.code : message;
    return json(status, { code, message }, headers);
  }
}

function answer(
  auth: Auth,
  route: string,
  query: URLSearchParams,
  fields: PlainRecord,
  account: Account | null,
): object | null | Promise<object> {
  const text = (name: string) => {
    const value = fields[name];
    // An empty string passes here; only a missing field or another type is refused.
    if (typeof value === 'string') return value;
    throw new AuthFault(400, 'validation_failed', `${name} is required`);
  };
  const signedIn = () => {
    if (account) return account;
    throw noSession();
  };
  switch (route) {
    case 'POST token':
      switch (query.get('grant_type')) {
        case 'password':
          return auth.signIn(text('email'), text('password'));
        case 'refresh_token':
          return auth.refresh(text('refresh_token'));
        case 'pkce':
          return auth.exchange(text('auth_code'), text('code_verifier'));
      }
      // An unknown grant type ends in the 404 below.
      break;
    case 'POST signup':
      return auth.signUp(text('email'), text('password'));
    case 'POST verify':
      return auth.verify(text('email'), text('token'), text('type'));
    case 'POST resend':
      auth.resend(text('email'));
      return {};
    case 'POST recover':
      auth.recover(text('email'));
      return {};
    case 'GET user':
      return auth.userOf(auth.byEmail(signedIn().email)!);
    case 'PUT user':
      // Handed over unchecked: `changePassword` tests the type itself, so a missing password is
      // answered as a weak one.
      return auth.changePassword(signedIn(), fields.password);
    case 'POST logout':
      auth.signOut(signedIn(), query.get('scope') ?? 'global');
      return null;
  }
  throw new AuthFault(404, 'not_found', 'Not found');
}

async function fieldsOf(request: Request): Promise<PlainRecord> {
  // An empty body counts as an empty record, so a logout needs none.
  const fields = await readRecord(request);
  if (fields) return fields;
  throw new AuthFault(400, 'bad_json', 'Could not parse request body as JSON');
}
