import type { RealtimeChannel, RealtimeChannelOptions } from '@supabase/realtime-js';

/**
 * The backend client as we use it. The real client fits these types, and so does a double that a
 * test writes in a few lines.
 */
export interface BackendClient {
  auth: AuthClient;
  /** To be awaited before a channel is opened. */
  realtime: { setAuth(token: string): Promise<void> };
  channel(topic: string, options: RealtimeChannelOptions): RealtimeChannel;
  removeChannel(channel: RealtimeChannel): Promise<unknown>;
  rpc(name: string, args: { payload?: object }): BackendRequest;
  functions: {
    invoke(
      name: string,
      options: {
        body?: object | FormData;
        headers?: Record<string, string>;
        signal?: AbortSignal;
      },
    ): PromiseLike<BackendReply>;
  };
}

/** The client without its channels: all that the session needs. */
export type SessionClient = Pick<BackendClient, 'auth' | 'rpc' | 'functions'>;

/** Where the session and its small records survive a reload; a page's own storage fits. */
export interface SessionStorage {
  getItem(key: string): string | null | Promise<string | null>;
  setItem(key: string, value: string): void | Promise<void>;
  removeItem(key: string): void | Promise<void>;
}

export interface BackendReply {
  data: unknown;
  error: unknown;
  status?: number;
}

interface BackendRequest extends PromiseLike<BackendReply> {
  setHeader(name: string, value: string): PromiseLike<BackendReply>;
}

export interface AuthSession {
  access_token: string;
  refresh_token: string;
  /** Seconds since 1970. */
  expires_at?: number;
  user: { id: string };
}

export interface AuthError {
  message: string;
  status?: number;
  code?: string;
}

interface AuthReply<Data> {
  data: Data;
  error: AuthError | null;
}

type SessionReply = AuthReply<{ session: AuthSession | null }>;
type UserReply = AuthReply<{ user: { id: string } | null }>;

export type AuthEventName =
  | 'INITIAL_SESSION'
  | 'SIGNED_IN'
  | 'SIGNED_OUT'
  | 'TOKEN_REFRESHED'
  | 'USER_UPDATED'
  | 'PASSWORD_RECOVERY'
  | 'MFA_CHALLENGE_VERIFIED';

export type OAuthProvider = 'google' | 'apple' | 'azure' | 'facebook';

export interface AuthClient {
  initialize(): Promise<unknown>;
  getSession(): Promise<SessionReply>;
  /** The listener must not wait for this client: the client waits for the listener. */
  onAuthStateChange(listener: (event: AuthEventName, session: AuthSession | null) => void): {
    data: { subscription: { unsubscribe(): void } };
  };
  startAutoRefresh(): Promise<void>;
  stopAutoRefresh(): Promise<void>;
  signOut(options: { scope: 'local' }): Promise<{ error: AuthError | null }>;
  signInWithPassword(credentials: { email: string; password: string }): Promise<SessionReply>;
  signInWithOAuth(request: {
    provider: OAuthProvider;
    options: {
      redirectTo: string;
      skipBrowserRedirect: true;
      queryParams?: Record<string, string>;
    };
  }): Promise<AuthReply<{ url: string | null; flowId?: string | null }>>;
  exchangeCodeForSession(code: string, options: { flowId: string }): Promise<SessionReply>;
  signUp(credentials: { email: string; password: string }): Promise<SessionReply>;
  resend(request: { type: 'signup'; email: string }): Promise<{ error: AuthError | null }>;
  resetPasswordForEmail(email: string): Promise<{ error: AuthError | null }>;
  verifyOtp(request: {
    email: string;
    token: string;
    type: 'email' | 'recovery';
  }): Promise<SessionReply>;
  getUser(): Promise<UserReply>;
  updateUser(change: { password: string }): Promise<UserReply>;
}
