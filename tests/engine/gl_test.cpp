#include "engine/platform/window.h"
#include "engine/render/gl.h"
#include <gtest/gtest.h>

// Both contexts open without a display, compile the same text and give back what was drawn, top row first.
TEST(Gl, DrawsWithoutADisplay)
{
    for (bool es : {false, true}) {
        std::string error;
        auto window = Window::open({.size = {64, 32}, .headless = true, .es = es}, error);
        ASSERT_TRUE(window) << error;
        EXPECT_EQ(window->pixels(), glm::ivec2(64, 32));
        EXPECT_TRUE(gl::ClipControl);

        auto colour = gl::texture({64, 32}, GL_RGBA8);
        auto target = gl::framebuffer(colour);
        auto program = gl::compile("halves",
            "void main() { gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 0, 1); }",
            "uniform vec4 top; out vec4 o; void main() { o = gl_FragCoord.y > 16.0 ? top : vec4(0, 0, 1, 1); "
            "}");
        auto none = gl::VertexArray::make();
        gl::Viewport(0, 0, 64, 32);
        gl::UseProgram(program);
        gl::Uniform4f(program.uniform("top"), 1, 0, 0, 1);
        gl::BindVertexArray(none);
        gl::DrawArrays(GL_TRIANGLES, 0, 3);
        auto pixels = gl::read_pixels({64, 32});
        EXPECT_EQ(pixels[0], 255) << "red above";
        EXPECT_EQ(pixels[pixels.size() - 2], 255) << "blue below";
        EXPECT_EQ(gl::GetError(), GLenum(GL_NO_ERROR));
    }
}
