#include "engine/render/timer.h"
#include "engine/render/gl.h"

void GpuTimer::begin()
{
    if (!gl::GetQueryObjectiv) return;
    Query& q = queries[at];
    if (!q.name) q.name = gl::Query::make();
    if (q.asked) {
        GLint known = 0;
        gl::GetQueryObjectiv(q.name, GL_QUERY_RESULT_AVAILABLE, &known);
        if (!known) return;
        GLuint ns = 0;
        gl::GetQueryObjectuiv(q.name, GL_QUERY_RESULT, &ns);
        ms = ns / 1e6;
    }
    gl::BeginQuery(GL_TIME_ELAPSED, q.name);
    running = true;
}

void GpuTimer::end()
{
    if (!running) return;
    gl::EndQuery(GL_TIME_ELAPSED);
    queries[at].asked = true;
    at = (at + 1) % queries.size();
    running = false;
}
