-- Last of all: who hasn't signed in reads nothing and calls nothing, whatever the files before have added.

revoke all on all tables in schema public from anon;
revoke execute on all functions in schema public from public, anon;

-- But these few: each asks for a secret that only the right person has.
grant execute on function public.release_push_token to anon;
