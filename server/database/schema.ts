import { type SqlText, sql } from './sql'

/**
 * One that changes many records is made for some of them at a time, since the log of a single change to all could
 * fill the disk. After a start that was cut short it begins anew, and has to come to the same result.
 */
export type SchemaStep = string | ((isInSlice: SqlText) => SqlText)

/**
 * The steps that lead from an empty database to the present one. A step that was released is never
 * changed: what has to differ comes as a further step.
 *
 * Rows without an owner are the featured collections and their games. JSON from outside is kept as
 * text, since saved state is compared byte for byte.
 */
export const schemaSteps: readonly SchemaStep[] = [
  `
  CREATE TABLE users (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    nickname text NOT NULL DEFAULT '',
    email text UNIQUE,
    phone text UNIQUE,
    wechat_id text UNIQUE,
    password_hash text,
    created_at timestamptz(3) NOT NULL DEFAULT now()
  );

  CREATE TABLE avatars (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    user_id uuid NOT NULL UNIQUE REFERENCES users ON DELETE CASCADE,
    type text NOT NULL,
    bytes bytea NOT NULL
  );

  CREATE TABLE sign_ins (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
    refresh_hash text NOT NULL UNIQUE,
    used_at timestamptz(3) NOT NULL DEFAULT now()
  );
  CREATE INDEX ON sign_ins (user_id);

  CREATE TABLE codes (
    address text PRIMARY KEY,
    code_hash text NOT NULL,
    tries integer NOT NULL DEFAULT 0,
    ends_at timestamptz(3) NOT NULL
  );

  CREATE TABLE allowances (
    name text PRIMARY KEY,
    used integer NOT NULL,
    ends_at timestamptz(3) NOT NULL
  );

  CREATE TABLE solved_challenges (
    signature text PRIMARY KEY,
    ends_at timestamptz(3) NOT NULL
  );

  CREATE TABLE collections (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    owner_id uuid REFERENCES users ON DELETE CASCADE,
    client_id text,
    parent_id uuid REFERENCES collections ON DELETE SET NULL,
    kind text NOT NULL,
    title text NOT NULL,
    description text NOT NULL DEFAULT '',
    meta text NOT NULL DEFAULT '{}',
    is_public boolean NOT NULL DEFAULT false,
    share_token text UNIQUE,
    created_at timestamptz(3) NOT NULL DEFAULT now(),
    updated_at timestamptz(3) NOT NULL DEFAULT now(),
    UNIQUE (owner_id, client_id)
  );
  CREATE INDEX ON collections (parent_id);

  CREATE TABLE records (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    owner_id uuid REFERENCES users ON DELETE CASCADE,
    client_id text,
    kind text NOT NULL,
    title text NOT NULL,
    red_player text NOT NULL,
    black_player text NOT NULL,
    result text NOT NULL,
    tags text[] NOT NULL,
    visibility text NOT NULL,
    share_token text UNIQUE,
    version integer NOT NULL DEFAULT 1,
    meta text NOT NULL,
    cover_fen text NOT NULL,
    move_count integer NOT NULL,
    tree_hash text NOT NULL,
    source text NOT NULL,
    source_record_id uuid,
    origin_record_id uuid,
    origin_path text NOT NULL,
    origin_ply integer,
    fen text NOT NULL,
    search_text text NOT NULL GENERATED ALWAYS AS
      (lower(title || ' ' || red_player || ' ' || black_player)) STORED,
    -- The last write, where it was sent while its page went away.
    parting_sign_in uuid,
    parting_version integer,
    -- Study cards: when the card is asked again, and how often in a row the answer was right.
    due_at timestamptz(3),
    interval_days integer,
    right_in_a_row integer NOT NULL DEFAULT 0,
    created_at timestamptz(3) NOT NULL DEFAULT now(),
    updated_at timestamptz(3) NOT NULL DEFAULT now(),
    UNIQUE (owner_id, client_id)
  );
  CREATE INDEX ON records (owner_id, created_at DESC, id);
  CREATE INDEX ON records (owner_id, tree_hash);

  -- Apart from the records, so that lists never read through whole games.
  CREATE TABLE record_contents (
    record_id uuid PRIMARY KEY REFERENCES records ON DELETE CASCADE,
    content text NOT NULL
  );

  CREATE TABLE collection_records (
    collection_id uuid NOT NULL REFERENCES collections ON DELETE CASCADE,
    record_id uuid NOT NULL REFERENCES records ON DELETE CASCADE,
    place integer NOT NULL,
    PRIMARY KEY (collection_id, record_id)
  );
  CREATE INDEX ON collection_records (record_id);

  CREATE TABLE deleted_records (
    id uuid PRIMARY KEY,
    owner_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
    client_id text,
    deleted_at timestamptz(3) NOT NULL DEFAULT now()
  );
  CREATE INDEX ON deleted_records (owner_id, client_id);

  CREATE TABLE recent_views (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
    record_id uuid REFERENCES records ON DELETE CASCADE,
    collection_id uuid REFERENCES collections ON DELETE CASCADE,
    resume_index integer,
    resume_record_id uuid,
    viewed_at timestamptz(3) NOT NULL DEFAULT now(),
    UNIQUE (user_id, record_id),
    UNIQUE (user_id, collection_id)
  );
  CREATE INDEX ON recent_views (record_id);
  CREATE INDEX ON recent_views (collection_id);

  CREATE TABLE client_events (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    type text NOT NULL,
    client_ref text NOT NULL,
    event text NOT NULL,
    created_at timestamptz(3) NOT NULL DEFAULT now()
  );
  CREATE INDEX ON client_events (client_ref);
  CREATE INDEX ON client_events (created_at);

  CREATE TABLE feedback (
    id uuid PRIMARY KEY DEFAULT gen_random_uuid(),
    user_id uuid REFERENCES users ON DELETE SET NULL,
    text text NOT NULL,
    contact text NOT NULL,
    context text NOT NULL,
    record text NOT NULL,
    created_at timestamptz(3) NOT NULL DEFAULT now()
  );

  CREATE TABLE feedback_images (
    feedback_id uuid NOT NULL REFERENCES feedback ON DELETE CASCADE,
    place integer NOT NULL,
    type text NOT NULL,
    bytes bytea NOT NULL,
    PRIMARY KEY (feedback_id, place)
  );
  `,
  `
  -- The last write of a game, where it was sent while its page went away: the page names the mark.
  ALTER TABLE records DROP COLUMN parting_sign_in, ADD COLUMN parting_mark text;
  `,
  `
  -- From where the sign-in was last used. One that its user ended has no refresh token any more.
  ALTER TABLE sign_ins
    ADD COLUMN network_hash text,
    ADD COLUMN created_at timestamptz(3) NOT NULL DEFAULT now(),
    ALTER COLUMN refresh_hash DROP NOT NULL;

  -- A code for each client that the account knows, by an earlier sign-in, and one for all strangers.
  ALTER TABLE codes
    ADD COLUMN asker text NOT NULL DEFAULT '',
    ADD COLUMN others_tries integer NOT NULL DEFAULT 0,
    DROP CONSTRAINT codes_pkey,
    ADD PRIMARY KEY (address, asker);
  `,
  `
  -- Tells the featured collections that stand in the database, in its only row.
  CREATE TABLE featured_edition (edition text PRIMARY KEY);
  `,
  `
  -- When the sign-in was made, where that took a code that only the account's owner gets.
  ALTER TABLE sign_ins ADD COLUMN code_entered_at timestamptz(3);
  `,
  `
  -- Whether the link to a shared collection opens those inside as well, which its owner was asked about.
  ALTER TABLE collections ADD COLUMN shares_inner boolean NOT NULL DEFAULT false;
  `,
  // Equal games are told without the counters of their start position now. Of some texts JSON knows
  // characters that PostgreSQL doesn't: these keep what they have.
  (isInSlice) => sql`
    UPDATE records SET tree_hash = encode(sha256(convert_to(kind || chr(10) || regexp_replace(
        content::json ->> 'moveTree',
        '(\\[DhtmlXQ_fen\\][^\\s[\\]]+ [wb])[^[\\]]*', '\\1 - - 0 1'), 'UTF8')), 'hex')
      FROM record_contents
      WHERE record_id = id AND ${isInSlice} AND owner_id IS NOT NULL
        AND content !~ '\\\\u(0000|d[89a-f])'`,
  `
  -- When a study card was last answered, for answers that come late.
  ALTER TABLE records ADD COLUMN answered_at timestamptz(3);
  `,
  // Equal games are told however the lines of their notes end.
  (isInSlice) => sql`
    UPDATE records SET tree_hash = encode(sha256(convert_to(kind || chr(10) || regexp_replace(replace(
        regexp_replace(content::json ->> 'moveTree', '\\r\\r?(?=\\n|\\|\\|)', '', 'g'), chr(13), '||'),
        '(\\[DhtmlXQ_fen\\][^\\s[\\]]+ [wb])[^[\\]]*', '\\1 - - 0 1'), 'UTF8')), 'hex')
      FROM record_contents
      WHERE record_id = id AND ${isInSlice} AND owner_id IS NOT NULL AND strpos(content, '\\r') > 0
        AND content !~ '\\\\u(0000|d[89a-f])'`,
]
