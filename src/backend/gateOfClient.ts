import type { RequestGate } from './requestGate.ts';

const gates = new WeakMap<object, RequestGate>();

/** Lets every caller built over this client find the gate. */
export function attachRequestGate(client: object, gate: RequestGate): void {
  gates.set(client, gate);
}

export function requestGateOf(client: object): RequestGate | undefined {
  return gates.get(client);
}
