import { exact, oneOf } from '#core/data/exact.ts';

const codes = [
  'invalid_video',
  'video_mime_unsupported',
  'video_mime_mismatch',
  'video_metadata_limit',
  'video_required_box',
  'video_duration_unverifiable',
  'video_duration_invalid',
  'video_duration_limit',
  'video_dimensions_invalid',
  'video_dimensions_mismatch',
  'video_codec_unsupported',
  'video_audio_codec_unsupported',
  'video_track_layout_unsupported',
  'video_keyframe_invalid',
  'video_sample_out_of_bounds',
  'video_samples_missing',
  'video_samples_overlap',
  'video_timing_sample_mismatch',
  'video_composition_offsets_invalid',
  'video_fragment_sequence_invalid',
  'video_fragment_flags_unsupported',
  'video_fragment_time_invalid',
  'video_timestamps_invalid',
  'video_lacing_unsupported',
  'webm_nested_cluster_requires_probe',
  'audio_duration_unverifiable',
  'invalid_opus_packet',
  'unknown_ebml_size',
  'video_track_missing',
  'hybrid_mp4_unsupported',
  'invalid_action_fields',
  'invalid_context',
  'invalid_request_id',
  'invalid_media_file',
  'invalid_thumbnail',
  'missing_body',
  'invalid_body',
  'duplicate_file',
  'duplicate_field',
  'unexpected_file',
  'invalid_ephemeral_request',
  'invalid_ephemeral_upload',
  'invalid_ephemeral_dimensions',
  'invalid_ephemeral_body',
  'invalid_ephemeral_uuid',
  'invalid_ephemeral_media_action',
  'invalid_asset',
  'invalid_asset_type',
] as const;

export const isEphemeralMediaRejectionCode = oneOf(...codes);
const rejection = exact({ error: isEphemeralMediaRejectionCode });

const maxBytes = 1024;
const maxWaitMs = 100;

/**
 * Why a story's or Reel's file was refused, when the response says so in a short readable body.
 * Bounded in bytes and time, since the person waits for the error meanwhile.
 */
export async function readEphemeralMediaRejection(response: unknown): Promise<string | undefined> {
  if (!(response instanceof Response) || response.status !== 400) return undefined;
  const length = response.headers.get('content-length') ?? '0';
  if (!/^application\/json(?:\s*;|$)/i.test(response.headers.get('content-type') ?? '')) {
    return undefined;
  }
  if (!/^\d+$/.test(length) || Number(length) > maxBytes) return undefined;

  const late = Promise.withResolvers<null>();
  const timer = setTimeout(() => late.resolve(null), maxWaitMs);
  let reader: ReadableStreamDefaultReader<Uint8Array> | undefined;
  try {
    reader = response.clone().body?.getReader();
    if (!reader) return undefined;
    const decoder = new TextDecoder('utf-8', { fatal: true });
    let text = '';
    let bytes = 0;
    for (;;) {
      const chunk = await Promise.race([reader.read(), late.promise]);
      if (!chunk) return undefined;
      if (chunk.done) break;
      bytes += chunk.value.length;
      if (bytes > maxBytes) return undefined;
      text += decoder.decode(chunk.value, { stream: true });
    }
    const body: unknown = JSON.parse(text + decoder.decode());
    return rejection(body) ? body.error : undefined;
  } catch {
    return undefined;
  } finally {
    clearTimeout(timer);
    // Not awaited: a copy's cancellation ends only when the original body is cancelled as well.
    reader?.cancel().catch(() => {});
  }
}
