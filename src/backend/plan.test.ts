import { describe, expect, it } from 'vitest';
import { type Capability, defineCapability } from './capability.ts';
import { capabilityManifest } from './manifest.ts';
import { checkProviderPlan, createCapabilityResolver } from './plan.ts';

const rows = Object.entries<Capability>(capabilityManifest);

describe('the manifest', () => {
  it('asks for explicit selection exactly where only the hosted backend serves', () => {
    const hostedOnly = rows.filter(([, { providers }]) => providers.base44 === 'blocked');
    expect(rows.filter(([, row]) => row.requiresExplicitSelection)).toEqual(hostedOnly);
    expect([rows.length, hostedOnly.length]).toEqual([111, 30]);
    expect(rows.filter(([, { providers }]) => providers.supabase === 'blocked')).toHaveLength(8);
  });

  it('keeps a row as it was defined', () => {
    const operations = ['read'];
    const row = defineCapability('thing', operations, { base44: 'ready', supabase: 'ready' });
    operations.push('write');
    expect(row.operations).toEqual(['read']);
    expect(Object.isFrozen(row.operations)).toBe(true);
  });
});

describe('a plan', () => {
  it('falls to the old provider where it names nothing and need not', () => {
    const checked = checkProviderPlan({ 'chat.text': null }, capabilityManifest);
    expect(checked['chat.text']).toBe('base44');
    expect(Object.values(checked).filter((provider) => provider === null)).toHaveLength(30);
  });

  it.each<[unknown, string, number, string?]>([
    [null, 'INVALID_PROVIDER_PLAN', 500],
    [[], 'INVALID_PROVIDER_PLAN', 500],
    [
      { 'auth.legacy_bridge': 'supabase', 'network.ancillary': 'supabase' },
      'UNKNOWN_CAPABILITY',
      500,
      'network.ancillary',
    ],
    [{ 'chat.text': 'elsewhere' }, 'UNKNOWN_PROVIDER', 500, 'chat.text'],
    [{ 'chat.text': 'toString' }, 'UNKNOWN_PROVIDER', 500, 'chat.text'],
    [{ 'auth.legacy_bridge': 'supabase' }, 'CAPABILITY_NOT_READY', 501, 'auth.legacy_bridge'],
    [{ 'stories.core': 'base44' }, 'CAPABILITY_NOT_READY', 501, 'stories.core'],
  ])('%j is refused: %s', (plan, code, status, capability) => {
    const fault = expect.objectContaining({ message: code, code, status, capability });
    expect(() => createCapabilityResolver({ plan })).toThrow(fault);
  });
});

describe('the resolver', () => {
  const counter = {
    count: 0,
    togglePostLike() {
      return ++this.count;
    },
    getLikedPosts: () => [],
    getLikes: () => [],
    replaceThumbnail: () => {},
  };

  it('gives exactly the operations, bound, and the same record again', () => {
    const { resolve, providerFor, report } = createCapabilityResolver({
      plan: { 'post.likes': 'supabase' },
      adapters: { supabase: { 'post.likes': counter } },
    });
    const { togglePostLike } = resolve('post.likes');
    expect([togglePostLike(), togglePostLike()]).toEqual([1, 2]);
    expect(Object.keys(resolve('post.likes'))).toEqual(capabilityManifest['post.likes'].operations);
    expect(resolve('post.likes')).toBe(resolve('post.likes'));
    expect([providerFor('post.likes'), providerFor('stories.core')]).toEqual(['supabase', null]);
    expect(report()['stories.core']).toMatchObject({ provider: null, status: 'blocked' });
  });

  it.each([
    ['an unplanned capability', 'stories.core', 'CAPABILITY_NOT_READY'],
    ['the old provider, which is not installed', 'post.polls', 'ADAPTER_NOT_INSTALLED'],
    ['a bare function', 'post.reposts', 'ADAPTER_NOT_INSTALLED'],
    ['an adapter that lacks an operation', 'post.likes', 'ADAPTER_CONTRACT_MISMATCH'],
    ['an unknown name', 'post.none', 'UNKNOWN_CAPABILITY'],
  ])('refuses %s', (_name, capability, code) => {
    const { getLikes: _getLikes, ...half } = counter;
    const { resolve } = createCapabilityResolver({
      plan: { 'post.likes': 'supabase', 'post.reposts': 'supabase' },
      adapters: { supabase: { 'post.likes': half, 'post.reposts': () => {} } },
    });
    expect(() => resolve(capability as 'post.likes')).toThrow(
      expect.objectContaining({ code, capability }),
    );
  });
});
