/*
 * Turns the verification projection into the words and tones on screen. The functions share
 * openStateOf, which reduces the latest request to one of four open states or null; the badge and
 * company_verified then decide which wording applies. Two tables are keyed by those states, so a
 * new open state needs an entry in both.
 */
import type { VerificationProjection } from './verification.records.ts';

/** A request that still asks something of the reviewers or of the company. */
const openStates = {
  submitted: {
    badge: { label: 'Richiesta inviata', tone: 'amber' },
    text: 'La richiesta è registrata ed è in attesa di revisione. Puoi ancora modificarla o annullarla.',
  },
  in_review: {
    badge: { label: 'In revisione', tone: 'amber' },
    text: "La richiesta è in revisione. Attendi l'esito della verifica.",
  },
  needs_changes: {
    badge: { label: 'Da aggiornare', tone: 'amber' },
    text: 'Servono alcune modifiche prima di procedere. Aggiorna i dati e reinvia.',
  },
  rejected: {
    badge: { label: 'Da rivedere', tone: 'red' },
    text: 'La richiesta è stata respinta. Aggiorna i dati e reinvia per riprovare.',
  },
} as const;

const updatePanels = {
  submitted: {
    title: 'Aggiornamento inviato',
    text: 'Abbiamo ricevuto i nuovi dati fiscali/legali.',
    tone: 'sky',
  },
  in_review: {
    title: 'Aggiornamento in revisione',
    text: 'Il team sta verificando i nuovi dati.',
    tone: 'sky',
  },
  needs_changes: {
    title: 'Modifiche richieste',
    text: 'Servono alcune modifiche ai dati inviati.',
    tone: 'amber',
  },
  rejected: {
    title: 'Aggiornamento da rivedere',
    text: "L'aggiornamento non è stato approvato.",
    tone: 'amber',
  },
} as const;

/** The state of a first request that is open, or of a verified company's pending update. */
export function openStateOf({ latest, company_verified }: VerificationProjection) {
  if (!latest || latest.status === 'draft' || latest.status === 'approved') return null;
  // An initial request no longer counts as open once the company is verified: "initial" with
  // "needs_changes" gives null, while "update" with the same status gives "needs_changes".
  return company_verified && latest.request_type !== 'update' ? null : latest.status;
}

export function verificationBadge(data: VerificationProjection) {
  // Has to come before the test for a verified company. The projection rule makes a company with a
  // suspended badge a verified one too, so it would otherwise get the green label.
  if (data.badge_status === 'suspended') return { label: 'Badge sospeso', tone: 'red' } as const;
  if (data.company_verified) return { label: 'Azienda verificata', tone: 'green' } as const;
  const open = openStateOf(data);
  return open ? openStates[open].badge : ({ label: 'Non verificata', tone: 'grey' } as const);
}

/** What becomes of the badge once the papers are approved. */
export const badgeOutlook = ({ badge_waits_for_papers }: VerificationProjection) =>
  badge_waits_for_papers
    ? 'Dopo l’approvazione il badge torna visibile.'
    : 'Lo stato del badge è gestito separatamente dalla revisione.';

/** How an update of a verified company's papers stands. */
export function verificationUpdatePanel(data: VerificationProjection) {
  const open = data.company_verified && openStateOf(data);
  if (!open) return null;
  const panel = updatePanels[open];
  const isWaiting = open === 'submitted' || open === 'in_review';
  // Only a request still with the reviewers gets the outlook on the badge appended. After
  // needs_changes or rejected the text of the panel stands alone.
  return isWaiting ? { ...panel, text: `${panel.text} ${badgeOutlook(data)}` } : panel;
}

export function verificationStatusText(data: VerificationProjection): string {
  const open = openStateOf(data);
  // Comes before the general text for a suspended badge because it names the cause, while the
  // other sends the company to the review team.
  if (data.badge_waits_for_papers) {
    return 'Il nome dell’azienda è cambiato e il badge pubblico è sospeso.';
  }
  if (data.badge_status === 'suspended') {
    return 'La verifica è registrata, ma il badge pubblico è sospeso. Rivolgiti al team di revisione.';
  }
  if (data.company_verified) {
    return open
      ? 'Aggiornamento dati in revisione. Lo stato del badge è gestito separatamente dalla revisione.'
      : "La verifica dell'azienda è registrata. Puoi aggiornare i dati fiscali/legali quando cambiano.";
  }
  return open
    ? openStates[open].text
    : "Invia una richiesta per preparare la verifica manuale dell'azienda.";
}

/** Of the button that opens the form, and of the one that sends it. */
export function verificationLabels(data: VerificationProjection) {
  const open = openStateOf(data);
  const [first, whileWaiting] = data.company_verified
    ? ['Aggiorna dati verifica', 'Modifica aggiornamento']
    : ['Richiedi verifica', 'Modifica richiesta'];
  // For a company not yet verified, no open request gives "Richiedi verifica" and then "Invia
  // richiesta"; after submitted both buttons read "Modifica richiesta", and after rejected both
  // read "Aggiorna e reinvia". Once the company is verified, the sending button reads "Invia
  // aggiornamento" whatever the state.
  const again = open === 'submitted' ? whileWaiting : 'Aggiorna e reinvia';
  const ofFirst = open ? again : 'Invia richiesta';
  return {
    open: open ? again : first,
    submit: data.company_verified ? 'Invia aggiornamento' : ofFirst,
  };
}
