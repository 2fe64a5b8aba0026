/*
 * Tells a form whether an alias can be used, joining the local rules with a delayed question to
 * the backend. Each answer is stored with the question it belongs to, and is shown only while that
 * question is still the current one.
 */
import { useEffect, useReducer, useState } from 'react';
import {
  aliasCheckFailedMessage,
  aliasErrorKind,
  aliasTakenMessage,
  validateAlias,
} from '#core/identity/aliasRules.ts';
import { flag, having, oneOf, text } from '#core/data/exact.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import { withWriteTimeout } from '#core/data/writeTimeout.ts';

type CheckAlias = (alias: string) => Promise<unknown>;

const pauseBeforeCheck = 450;
const availability = having({ alias: text(), available: flag, valid: oneOf(true) });

/**
 * Does not reject: failures and unusable replies become a message, so the timer below needs no
 * catch.
 */
async function findFault(checkAlias: CheckAlias, alias: string): Promise<string | null> {
  try {
    const reply = unwrapDataOrEmpty(await withWriteTimeout(() => checkAlias(alias)));
    // The reply must repeat the alias asked about; an answer for another one counts as a failed
    // check.
    if (!availability(reply) || reply.alias !== alias) return aliasCheckFailedMessage;
    return reply.available ? null : aliasTakenMessage;
  } catch {
    return aliasCheckFailedMessage;
  }
}

/** Asks the backend about an alias once the person pauses; only the newest alias's answer counts. */
export function useAliasCheck(alias: string, checkAlias: CheckAlias) {
  const [attempt, retry] = useReducer((count: number) => count + 1, 0);
  // A retry turns '0 anna' into '1 anna', which runs the effect again for the same alias.
  const question = `${attempt} ${alias}`;
  const [answer, setAnswer] = useState({ question: '', busy: false, fault: null as string | null });
  const formFault = validateAlias(alias);

  useEffect(() => {
    if (formFault) return;
    let wanted = true;
    const timer = setTimeout(async () => {
      setAnswer({ question, busy: true, fault: null });
      const fault = await findFault(checkAlias, alias);
      if (wanted) setAnswer({ question, busy: false, fault });
    }, pauseBeforeCheck);
    return () => {
      // Clearing the timer cannot stop a request already sent, so this drops its answer.
      wanted = false;
      clearTimeout(timer);
    };
  }, [question, alias, checkAlias, formFault]);

  // Hides an older answer in the very render that brings a new alias, before the effect has run.
  const current = answer.question === question ? answer : null;
  const error = formFault ?? current?.fault ?? null;
  return {
    busy: current?.busy ?? false,
    error,
    kind: aliasErrorKind(error),
    isFree: current !== null && !current.busy && !error,
    retry,
  };
}
