import { isRefusedWrite } from './refusals.ts';

/**
 * For what does no harm when it arrives twice, and has no place where a doubt could be shown: after a
 * lost reply it is sent once more before anybody hears of it.
 */
export async function sendSurely<R>(send: () => Promise<R>): Promise<R> {
  try {
    return await send();
  } catch (error) {
    if (isRefusedWrite(error)) throw error;
    return send();
  }
}
