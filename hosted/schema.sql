-- One row per account: the whole planner. An account reaches its own row and no other.

create table public.duzaruz_snapshots (
  user_id uuid primary key references auth.users (id) on delete cascade,
  payload jsonb not null check (jsonb_typeof(payload) = 'object'),
  updated_at timestamptz not null default clock_timestamp()
);

create function public.stamp_snapshot() returns trigger language plpgsql set search_path = '' as $$
begin
  -- A version must never repeat, whatever the clock does.
  new.updated_at := greatest(clock_timestamp(), new.updated_at) + interval '1 microsecond';
  return new;
end $$;

create trigger stamp_snapshot before insert or update on public.duzaruz_snapshots
  for each row execute function public.stamp_snapshot();

alter table public.duzaruz_snapshots enable row level security;
revoke all on public.duzaruz_snapshots from anon, authenticated;
grant select on public.duzaruz_snapshots to authenticated;
grant insert (user_id, payload), update (payload) on public.duzaruz_snapshots to authenticated;

create policy own_select on public.duzaruz_snapshots for select to authenticated
  using (auth.uid() = user_id);
create policy own_insert on public.duzaruz_snapshots for insert to authenticated
  with check (auth.uid() = user_id);
create policy own_update on public.duzaruz_snapshots for update to authenticated
  using (auth.uid() = user_id) with check (auth.uid() = user_id);
