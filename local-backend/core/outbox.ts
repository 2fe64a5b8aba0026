/*
 * Keeps letters in memory and shows them as a page, newest first. `send` and the page share the
 * one array that `createOutbox` closes over.
 */
import { html, page } from './page.ts';

interface Letter {
  to: string;
  subject: string;
  code: string;
  at: string;
}

/** Where letters go on a machine that sends none. They last as long as the server runs. */
export interface Outbox {
  send(letter: Letter): void;
  letters(): readonly Letter[];
}

export const outboxPath = '/_posta';

export function createOutbox(): Outbox {
  const letters: Letter[] = [];
  return {
    send(letter) {
      letters.unshift(letter);
      // The newest stands first, so the cut drops the oldest, from the 51st letter on. Without
      // `Math.min`, three letters would become a list of 50 with 47 holes.
      letters.length = Math.min(letters.length, 50);
    },
    // Hands out the live array, not a copy.
    letters: () => letters,
  };
}

const hourForm = new Intl.DateTimeFormat('it-IT', { dateStyle: 'medium', timeStyle: 'short' });

export function outboxPage(outbox: Outbox): Response {
  const rows = outbox.letters().map(
    ({ to, subject, code, at }) => html`<li>
      <small>${hourForm.format(new Date(at))} · per <b>${to}</b></small>
      <h2>${subject}</h2>
      <p>Il tuo codice è <code>${code}</code></p>
    </li>`,
  );
  return page(
    'Posta di prova',
    html`<p>
        Quillorant su questo computer non spedisce email: i messaggi si leggono qui, finché il server
        è acceso.
      </p>
      <ul>
        ${rows.length ? rows : html`<li>Nessun messaggio. Ricarica dopo aver chiesto un codice.</li>`}
      </ul>`,
  );
}
