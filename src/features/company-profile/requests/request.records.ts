/*
 * Holds the fixed wording of each kind of request, the command that a worker sends, and the check
 * that a reply must pass before the draft believes it. Command and reply meet in
 * `checkInboundRequestReceipt`: the shape is tested first, then the stored request is compared
 * with the one sent. The draft controller takes its types and its length limit from here.
 */
import {
  also,
  type Checked,
  checkReply,
  having,
  maybe,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';

/**
 * Counted on the trimmed message, and exactly 1600 still passes. The draft's error text spells the
 * number out, so the two change together.
 */
export const maxRequestLength = 1600;

export const inboundRequestTypeCopy = {
  profile_contact: {
    title: 'Contatta azienda',
    description: 'Invia un messaggio nelle richieste ricevute dell’azienda.',
  },
  spontaneous_application: {
    title: 'Candidatura spontanea',
    description: 'Presentati all’azienda anche se non c’è un annuncio adatto in questo momento.',
  },
  collaboration: {
    title: 'Proponi collaborazione',
    description: 'Descrivi l’idea o il progetto che vorresti proporre.',
  },
  need_interest: {
    title: 'Interesse per la ricerca',
    description: 'Presenta il tuo interesse per questa ricerca aziendale.',
  },
  project_interest: {
    title: 'Interesse per il progetto',
    description: 'Presenta il contributo che vorresti portare al progetto.',
  },
};
/**
 * Taken from the copy, so a new kind begins with its title and description there, and then needs
 * its own rule in `isOffered`.
 */
export type InboundRequestType = keyof typeof inboundRequestTypeCopy;

/** What a worker sends to a company. Its id stays the same for every repeat of the same message. */
export interface PreparedRequest {
  companyId: string;
  workerProfileId: string;
  expected_account_id: string;
  client_request_id: string;
  type: InboundRequestType;
  source: 'need_card' | 'project_card' | 'company_profile_action';
  message: string;
  companyNeedId?: string;
  companyProjectId?: string;
}

/** `receipt` asks whether the request has arrived, and changes nothing. */
export interface InboundRequestCommand extends PreparedRequest {
  action: 'create' | 'receipt';
}

export const inboundRequestReceipt = having({
  ok: oneOf(true),
  scope: oneOf('created_request'),
  action: oneOf('create', 'receipt'),
  can_manage: oneOf(false),
  requests: wholeList(
    having({
      id: text(1),
      company_id: text(1),
      worker_profile_id: text(1),
      type: text(),
      message: text(),
      company_need_id: maybe(text()),
      company_project_id: maybe(text()),
    }),
    1,
  ),
});
export type InboundRequestReceipt = Checked<typeof inboundRequestReceipt>;

/** Only a verification may find nothing; a request that is named must be ours, letter by letter. */
export const checkInboundRequestReceipt = (data: unknown, sent: InboundRequestCommand) =>
  checkReply(
    also(inboundRequestReceipt, ({ action, requests: [found] }) => {
      if (action !== sent.action) return false;
      // An empty list answers a `receipt` and leads the draft to `retry`. After a `create` it
      // proves nothing, so the reply is refused and the draft becomes `uncertain`.
      if (!found) return action === 'receipt';
      // Null in the reply counts as absent: a `profile_contact` with two null ids passes, while a
      // `need_interest` sent for `n1` and returned with null does not.
      return (
        found.company_id === sent.companyId &&
        found.worker_profile_id === sent.workerProfileId &&
        found.type === sent.type &&
        found.message === sent.message &&
        (found.company_need_id ?? undefined) === sent.companyNeedId &&
        (found.company_project_id ?? undefined) === sent.companyProjectId
      );
    }),
    data,
    'INVALID_INBOUND_RECEIPT',
  );
