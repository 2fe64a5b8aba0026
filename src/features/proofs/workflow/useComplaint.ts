import { useState } from 'react';

interface Complaint<Choice> {
  key: string;
  choice: Choice;
  /** How many commands had failed by then: proofs that were read before know nothing of this one. */
  failures: number;
  /** What was in its way when the proofs were read last. */
  obstacle: string | null;
  /** What is said where nothing was in its way. */
  otherwise: string | null;
  /** What was in its way is gone. */
  isOver?: true;
}

interface Options<Choice> {
  key: string;
  /** Of the proofs on screen; null without any. */
  failures: number | null;
  /** What these proofs have against a choice. */
  obstacleTo(choice: Choice): string | null;
}

/**
 * Why the last choice was not carried out, whoever refused it. The proofs that are read afterwards know it
 * best: each of them is asked again.
 */
export function useComplaint<Choice>({ key, failures, obstacleTo }: Options<Choice>) {
  const [last, complain] = useState<Complaint<Choice> | null>(null);
  const complaint = last?.key === key ? last : null;
  const isRead = complaint !== null && failures !== null && failures >= complaint.failures;
  if (isRead && !complaint.isOver) {
    const obstacle = obstacleTo(complaint.choice);
    if (obstacle === null && complaint.obstacle !== null) complain({ ...complaint, isOver: true });
    else if (obstacle !== complaint.obstacle) complain({ ...complaint, obstacle });
  }

  /** Nothing was read since that could tell. */
  const isAwaited = complaint !== null && !isRead && failures !== null;
  function textOf({ isOver, obstacle, otherwise }: Complaint<Choice>): string | null {
    if (isOver) return null;
    if (obstacle !== null || isRead) return obstacle ?? otherwise;
    return isAwaited ? 'Non sappiamo ancora perché: aggiorna fra poco.' : null;
  }
  const text = complaint && textOf(complaint);
  return { complain, text, isAwaited, isOver: complaint?.isOver === true };
}
